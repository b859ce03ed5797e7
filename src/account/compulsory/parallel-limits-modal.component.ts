import { Component, inject, viewChild } from '@angular/core';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';
import { AuthorizationService } from '../../session/authorization.service';
import { ModalComponent } from '../../ui/dialogs/modal.component';
import { FAILED_CONTACT_SUPPORT } from '../../ui/forms/server-messages';
import { compulsoryAnswer } from './compulsory-answer';
import { LogOutButtonComponent } from './log-out-button.component';

/** Explains on which days the player's limits are reset. He has to confirm that he has read it. */
@Component({
  selector: 'parallel-limits-modal',
  imports: [LogOutButtonComponent, ModalComponent],
  template: `
    <app-modal #modal [isClosable]="false">
      <span class="modal-header">Ważna aktualizacja funkcjonalności limitów</span>
      <log-out-button class="modal-action" />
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
  styleUrl: '../dialogs/account-dialog.css',
})
export class ParallelLimitsModalComponent {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly answers = compulsoryAnswer('parallel-limits-modal');
  private readonly dialogs = inject(DialogOutletService);
  private readonly modal = viewChild.required<ModalComponent>('modal');
  protected readonly isSending = this.answers.isSending;

  async confirm(): Promise<void> {
    if (this.isSending()) return;
    this.modal().clearMessages();
    const result = await this.answers.send(this.authorizationService.parallelLimitsAccept());
    if (!result) return;
    if (result.state !== 'done')
      return this.modal().errorMessage.set(result.state === 'unknown' ? result.message : FAILED_CONTACT_SUPPORT);
    void this.dialogs.close('parallel-limits-modal');
    this.authorizationService.refreshSession();
  }
}
