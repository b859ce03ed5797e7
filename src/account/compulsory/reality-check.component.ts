import { Component, inject, signal, viewChild } from '@angular/core';
import type { RealityCheckData } from '../../records/session.model';
import { AuthorizationService } from '../../session/authorization.service';
import { ModalComponent } from '../../ui/dialogs/modal.component';
import { LogoutService } from '../login/logout/logout.service';

/** Shows the player how long he has played, and how much he has bet and won. */
@Component({
  selector: 'reality-check',
  imports: [ModalComponent],
  template: `
    <app-modal #modal (visibleChange)="onShown()">
      <span class="modal-header">Reality Check</span>
      <div class="modal-context">
        @if (data(); as data) {
          <dl>
            <div>
              <dt>Zagrałeś za:</dt>
              <dd>{{ data.played_hours }} godziny</dd>
            </div>
            <div>
              <dt>Twoje zakłady:</dt>
              <dd>{{ data.bets }}</dd>
            </div>
            <div>
              <dt>Twoje wygrane:</dt>
              <dd>{{ data.wins }}</dd>
            </div>
            <div>
              <dt>Podsumowanie:</dt>
              <dd>{{ data.sum }}</dd>
            </div>
          </dl>
        }
        <p>Czy chcesz kontynuować?</p>
        <div class="buttons">
          <button type="button" class="qv-btn qv-btn-main" (click)="modal.close()">Tak, kontynuuj</button>
          <button type="button" class="qv-btn" (click)="logOut()">Nie, dziękuje. Wyloguj</button>
        </div>
      </div>
    </app-modal>
  `,
  styleUrl: '../dialogs/account-dialog.css',
  styles: `
    dl {
      margin: 0;
    }
    dl > div {
      display: flex;
      justify-content: space-between;
      gap: var(--qv-2);
      padding-block: var(--qv-2);
      border-bottom: 1px solid var(--qv-line);
    }
    dt {
      color: var(--qv-ink-2);
    }
    dd {
      margin: 0;
      font-weight: var(--qv-bold);
    }
  `,
})
export class RealityCheckComponent {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly logoutService = inject(LogoutService);
  private readonly modal = viewChild.required<ModalComponent>('modal');
  protected readonly data = signal<RealityCheckData | undefined>(undefined);

  /**
   * Reading the data also deletes them from the session. So they are read only when the dialog is visible: otherwise,
   * they could be lost before the player has seen them.
   */
  protected onShown(): void {
    if (!this.data()) this.data.set(this.authorizationService.getRealityCheckData());
  }

  protected logOut(): void {
    void this.modal().close();
    void this.logoutService.logOut();
  }
}
