import { Component, computed, inject } from '@angular/core';
import { ModalComponent } from '../../../../ui/dialogs/modal.component';
import { PlaceBetService } from '../../services/placing/place-bet.service';

/** Why the sportsbook didn't take the bet; without an answer nobody knows whether it did. */
@Component({
  selector: 'place-bet-error',
  imports: [ModalComponent],
  template: `
    @if (error(); as error) {
      <app-modal cssClasses="modal-error" [visible]="true" (closeEvent)="onClose()">
        <span class="modal-header"><span class="qv-cap">kupon</span> {{ error.title }}</span>
        <div class="modal-context">
          @if (error.detail) {
            <p class="qv-banner is-error qv-modal-general-error" role="alert">{{ error.detail }}</p>
          } @else {
            <p class="qv-banner is-error" role="alert">
              Podczas przetwarzania zakładu pojawił się problem z połączeniem. Sprawdzić swoją historię zakładów w
              zakładce "moje zakłady", aby zweryfikować czy zakład został postawiony poprawnie
            </p>
          }
        </div>
      </app-modal>
    }
  `,
})
export class PlaceBetErrorComponent {
  private readonly placeBetService = inject(PlaceBetService);
  protected readonly error = computed(() => {
    const result = this.placeBetService.result();
    return result?.state === 'rejected' ? result.error : undefined;
  });

  onClose(): void {
    this.placeBetService.closeResultAndKeepBets();
  }
}
