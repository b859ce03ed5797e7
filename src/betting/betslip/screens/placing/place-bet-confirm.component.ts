import { Component, computed, inject, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ModalComponent } from '../../../../ui/dialogs/modal.component';
import { roundStake } from '../../../../core/money/money';
import { BetslipSettingsService } from '../../services/money/betslip-settings.service';
import { PlaceBetService } from '../../services/placing/place-bet.service';
import { TypeService } from '../../services/types/type.service';

/** Asks the cashier to collect the stake before the bet is placed. */
@Component({
  selector: 'place-bet-confirm',
  imports: [ModalComponent],
  template: `
    <app-modal cssClasses="merchant-modal" [autoOpen]="false" (closeEvent)="answer(false)">
      <span class="modal-header">Proszę odebrać sumę</span>
      <div class="modal-context">
        @if (totalStake(); as amount) {
          <p>{{ amount }} {{ settingsService.getCurrency() }}</p>
        }
        <div class="qv-options-grid">
          <button type="button" class="qv-btn qv-btn-main" (click)="confirm()">
            <span class="qv-cap">otrzymano</span>
          </button>
          <button type="button" class="qv-btn" (click)="modal().close()">
            <img class="qv-ico qv-ico-sm" src="img/icons/cancel.svg" alt="" /><span class="qv-cap">zamknij</span>
          </button>
        </div>
      </div>
    </app-modal>
  `,
  styles: `
    p {
      margin: 0 0 var(--qv-5);
      font-size: var(--qv-text-2xl);
      font-weight: var(--qv-bold);
    }
  `,
})
export class PlaceBetConfirmComponent {
  private readonly placeBetService = inject(PlaceBetService);
  private readonly typeService = inject(TypeService);
  protected readonly settingsService = inject(BetslipSettingsService);
  protected readonly modal = viewChild.required(ModalComponent);
  protected readonly totalStake = computed(() => roundStake(this.typeService.activeMoney().totalStake()));

  constructor() {
    this.placeBetService
      .betPlaceShowConfirm()
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.modal().show());
  }

  /**
   * Confirms that the cashier has received the money. The answer must be sent before the dialog closes, because closing
   * sends the answer "not received" and only the first answer counts.
   */
  confirm(): void {
    this.answer(true);
    void this.modal().close();
  }

  protected answer(isReceived: boolean): void {
    this.placeBetService.setBetPlaceConfirm(isReceived);
  }
}
