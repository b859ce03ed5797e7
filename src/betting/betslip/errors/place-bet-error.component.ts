import { Component, computed, inject } from '@angular/core';
import { unknownWords } from '../../../session/commands';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { onBack } from '../screens/placing/on-back';
import { SeenResults } from '../services/placing/seen-results.service';
import { BetPlacements } from '../services/placing/bet-placements.service';
import { LostSaleComponent } from './lost-sale.component';

/**
 * Two dialogs: one says why the sportsbook refused the bet, the other that the result is unknown. The second one is
 * shown only once and may concern money, so only its own button closes it.
 */
@Component({
  selector: 'place-bet-error',
  imports: [LostSaleComponent, ModalComponent],
  template: `
    @if (error(); as error) {
      <app-modal cssClasses="modal-error" [visible]="true" (closeEvent)="onClose()">
        <span class="modal-header"><span class="qv-cap">kupon</span> {{ error.title }}</span>
        <div class="modal-context">
          <p class="qv-banner is-error qv-modal-general-error" role="alert">
            {{ error.detail || 'Zakład nie został postawiony.' }}
          </p>
        </div>
      </app-modal>
    } @else if (unconfirmed(); as placement) {
      <app-modal cssClasses="modal-error" [visible]="true" [isClosable]="false">
        <span class="modal-header"><span class="qv-cap">kupon</span></span>
        <div class="modal-context">
          @if (placement.soldBy === 'cashier') {
            <lost-sale [sale]="placement.trace" />
          } @else {
            <p class="qv-banner is-error" role="alert">
              @if (placement.soldBy === 'terminal') {
                {{ unknownAtTerminal }}
              } @else {
                Podczas przetwarzania zakładu pojawił się problem z połączeniem. Sprawdzić swoją historię zakładów w
                zakładce "moje zakłady", aby zweryfikować czy zakład został postawiony poprawnie
              }
            </p>
            <button type="button" class="qv-btn" (click)="onClose()"><span class="qv-cap">zamknij</span></button>
          }
        </div>
      </app-modal>
    }
  `,
  styles: `
    .modal-context {
      display: grid;
      gap: var(--qv-4);
    }
  `,
})
export class PlaceBetErrorComponent {
  private readonly results = inject(SeenResults);
  private readonly placements = inject(BetPlacements);
  protected readonly error = computed(() => {
    const result = this.placements.result();
    return result?.state === 'rejected' ? result.error : undefined;
  });
  protected readonly unconfirmed = this.placements.unconfirmed;
  protected readonly unknownAtTerminal = unknownWords(
    'Jeśli zakład został przyjęty, jego kupon jest już w drukarce albo wyjdzie z niej za chwilę. Poczekaj na wydruk, zanim postawisz zakład ponownie.',
  );

  constructor() {
    // The back button can't close the dialog about an unknown result: a hurried press would close it unread.
    onBack(
      () => !!this.unconfirmed(),
      () => undefined,
    );
  }

  onClose(): void {
    this.results.closeResult();
  }
}
