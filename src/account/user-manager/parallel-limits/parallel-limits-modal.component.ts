/*
 * Shows the notice on limit renewal and sends its acknowledgement through CompulsoryAnswerService,
 * which also takes the dialog out of the queue of compulsory ones. The component itself handles
 * the sending state, the error text, the closing and the session refresh that follows.
 */
import { ANSWER_FAILED } from '../../../ui/forms/server-messages';
import { Component, DestroyRef, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { DialogOutletService } from '../../../core/dialogs/dialog-outlet.service';
import { AuthorizationService } from '../../../session/authorization.service';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { CompulsoryAnswerService } from '../compulsory-answer.service';

/** Tells when limits renew; has to be acknowledged. */
@Component({
  selector: 'parallel-limits-modal',
  imports: [ModalComponent],
  template: `
    <app-modal #modal [isClosable]="false">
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
        <button type="button" class="qv-btn qv-btn-main" [attr.aria-busy]="isSending()" (click)="confirm()">
          Rozumiem
        </button>
      </div>
    </app-modal>
  `,
  styleUrl: '../compulsory-dialog.css',
})
export class ParallelLimitsModalComponent {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly answers = inject(CompulsoryAnswerService);
  private readonly dialogs = inject(DialogOutletService);
  private readonly destroyRef = inject(DestroyRef);
  private readonly modal = viewChild.required<ModalComponent>('modal');
  protected readonly isSending = signal(false);

  confirm(): void {
    // A second click while the first request is under way is dropped.
    if (this.isSending()) return;
    this.isSending.set(true);
    this.modal().clearMessages();
    // If the answer is lost, send asks the server whether the dialog is still due. When it is not,
    // the result is 'done' all the same and the dialog closes as after a normal answer.
    this.answers
      .send('parallel-limits-modal', this.authorizationService.parallelLimitsAccept())
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe((result) => {
        this.isSending.set(false);
        // No isSettled is passed, so 'done' always comes with true here and the state alone
        // decides. Otherwise the notice stays and the button works again.
        if (result.state !== 'done') {
          this.modal().errorMessage.set(ANSWER_FAILED);
          return;
        }
        void this.dialogs.close('parallel-limits-modal');
        // By now send has settled the dialog in the queue, so the refresh starts from a queue
        // without it.
        this.authorizationService.refreshSession();
      });
  }
}
