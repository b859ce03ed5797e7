import { Component, computed, inject } from '@angular/core';
import { unknownOutcomeMessage } from '../../../session/commands';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { onBack } from '../screens/placing/on-back';
import { SeenResults } from '../services/placing/seen-results.service';
import { BetPlacements } from '../services/placing/bet-placements.service';
import { LostSaleComponent } from './lost-sale.component';

/**
 * Says why the bet was refused, or that its result is unknown. An unknown result can be closed only with the button, so
 * that the player doesn't miss it.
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
  protected readonly unknownAtTerminal = unknownOutcomeMessage(
    'Jeśli zakład został przyjęty, jego kupon jest już w drukarce albo wyjdzie z niej za chwilę. Poczekaj na wydruk, zanim postawisz zakład ponownie.',
  );

  constructor() {
    // Disables the back button while the result is unknown. Otherwise, the player could close the dialog without
    // reading it.
    onBack(
      () => !!this.unconfirmed(),
      () => undefined,
    );
  }

  onClose(): void {
    this.results.closeResult();
  }
}
