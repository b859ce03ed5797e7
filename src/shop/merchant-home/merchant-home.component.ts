/*
 * Draws the cashier's start menu as four tiles of two kinds. The buttons open a dialog over the
 * page through the dialog service, and the links navigate to a page of their own. The component
 * holds no state, so everything that follows a tap happens elsewhere.
 */
import { Component, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';
import { BarcodeTypeLabelComponent } from '../../ui/views/barcode-type-label.component';

/**
 * The names given to `dialogs.open` and the link paths are plain text in the template, so renaming
 * a dialog or a route means changing them here too. The paths begin with a slash and therefore
 * don't depend on the current address. Buttons and links share the `tile` class, which resets the
 * centred text of a button.
 */
@Component({
  selector: 'merchant-home',
  imports: [BarcodeTypeLabelComponent, RouterLink],
  template: `
    <h1 class="qv-title"><span class="qv-cap">panel sprzedawcy</span></h1>
    <div class="tiles">
      <button type="button" class="tile" (click)="dialogs.open('qrcode-scanner')">
        <img class="qv-ico" src="img/icons/scan-qr.svg" alt="Scan QR" />
        <strong class="qv-cap">skan <barcode-type-label /></strong>
        <span>kod sprawdzający</span>
      </button>
      <a class="tile" routerLink="/pl/raporty-dzienne">
        <img class="qv-ico" src="img/icons/daily-reports.svg" alt="Daily Reports" />
        <strong class="qv-cap">raporty dzienne</strong>
        <span>podsumowanie</span>
      </a>
      <button type="button" class="tile" (click)="dialogs.open('qr-login-generator')">
        <img class="qv-ico" src="img/icons/generate-login.svg" alt="Generate Login" />
        <strong class="qv-cap">wygeneruj</strong>
        <span>login qr</span>
      </button>
      <a class="tile" routerLink="/pl/ustawienia-mapowania">
        <img class="qv-ico" src="img/icons/generate-login.svg" alt="mapping settings" />
        <strong class="qv-cap">mapper</strong>
        <span>ustawienia mapowania</span>
      </a>
    </div>
  `,
  styles: `
    .tiles {
      display: grid;
      grid-template-columns: 1fr 1fr;
      gap: var(--qv-2);
      padding: var(--qv-3) var(--qv-4);
    }
    .tile {
      display: flex;
      flex-direction: column;
      gap: var(--qv-1);
      padding: var(--qv-4);
      border-radius: var(--qv-r-lg);
      background: var(--qv-surface);
      text-align: left;
    }
    .tile:active {
      background: var(--qv-fill);
    }
    .qv-ico {
      width: 1.75rem;
      height: 1.75rem;
      margin-bottom: var(--qv-2);
    }
    .tile span {
      font-size: var(--qv-text-sm);
      color: var(--qv-ink-2);
    }
  `,
})
export class MerchantHomeComponent {
  /**
   * Protected rather than private, because the template calls it directly.
   */
  protected readonly dialogs = inject(DialogOutletService);
}
