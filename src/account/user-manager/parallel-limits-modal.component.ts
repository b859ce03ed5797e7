/*
 * Shows the notice on limit renewal, which isClosable turned off leaves to its one button. The
 * button reports the acknowledgement to the server; only a successful answer closes the dialog and
 * then fetches the user info again.
 */
import { Component, inject } from '@angular/core';
import { AuthorizationService } from '../../session/authorization.service';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';
import { ModalComponent } from '../../ui/dialogs/modal.component';

/** Tells when limits renew; has to be acknowledged. */
@Component({
  selector: 'parallel-limits-modal',
  imports: [ModalComponent],
  template: `
    <app-modal [isClosable]="false">
      <span class="modal-header">Ważna aktualizacja funkcjonalności limitów</span>
      <div class="modal-context">
        <p>
          Uprzejmie informujemy, że od teraz, Twoje limity na koncie gracza (wpłat, obrotu, strat oraz czasu gry) będą
          odnawiane według zasady:
        </p>
        <ul>
          <li>Dzienny limit zostanie odnowiony o północy każdego dnia</li>
          <li>Tygodniowy limit zostanie odnowiony w niedzielę o północy</li>
          <li>Miesięczny limit zostanie odnowiony o północy ostatniego dnia miesiąca</li>
        </ul>
        <p>
          Informujemy również, że otrzymałeś informację odnośnie zmiany odnawiania limitów na swój zarejestrowany adres
          e-mail.
        </p>
        <button type="button" class="qv-btn qv-btn-main" (click)="confirm()">Rozumiem</button>
      </div>
    </app-modal>
  `,
  styles: `
    .modal-context {
      display: grid;
      gap: var(--qv-3);
    }
    ul {
      padding-left: var(--qv-5);
      list-style: disc;
    }
  `,
})
export class ParallelLimitsModalComponent {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly dialogs = inject(DialogOutletService);

  confirm(): void {
    // Closing waits for the answer, so a failed request cannot make the notice vanish
    // unacknowledged.
    this.authorizationService.parallelLimitsAccept().subscribe({
      next: () => {
        void this.dialogs.close('parallel-limits-modal');
        // The acknowledgement already stands, so a failure here changes nothing for the player.
        // The empty handler is still needed: without one, RxJS would report the error as
        // unhandled.
        this.authorizationService.getInfo().subscribe({ error: () => undefined });
      },
      // The notice stays, to be acknowledged once more.
      error: () => undefined,
    });
  }
}
