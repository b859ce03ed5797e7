import { NgTemplateOutlet } from '@angular/common';
import { Component, DestroyRef, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { config } from '../../../environments/config';
import { environment } from '../../../environments/environment';
import { AuthorizationService } from '../../../session/authorization.service';
import { CompulsoryDialogs } from '../../../session/compulsory-dialogs.service';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { PersonalDataControllerMessageComponent } from '../../general-data-protection-regulation/personal-data-controller-message.component';
import { CompulsoryAnswerService } from '../compulsory-answer.service';
import { FailureDialogComponent } from '../failure-dialog.component';

/** Nobody plays on before the present terms are accepted; withdrawing money stays possible. */
@Component({
  selector: 'accept-new-terms',
  imports: [FailureDialogComponent, ModalComponent, NgTemplateOutlet, PersonalDataControllerMessageComponent],
  templateUrl: './accept-new-terms.component.html',
  styleUrl: '../compulsory-dialog.css',
})
export class AcceptNewTermsComponent {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly compulsoryDialogs = inject(CompulsoryDialogs);
  private readonly answers = inject(CompulsoryAnswerService);
  private readonly destroyRef = inject(DestroyRef);

  protected readonly privacyPolicyUrl = `${environment.gatewaysUrl.cms}${config.locale}/${environment.cms.privacyPolicyUrl}`;
  protected readonly isMessageExpanded = signal(false);
  protected readonly isSending = signal(false);
  private readonly acceptNewTermsModal = viewChild.required<ModalComponent>('acceptNewTermsModal');
  private readonly acceptNewTermsConfirmModal = viewChild.required<ModalComponent>('acceptNewTermsConfirmModal');
  private readonly successModal = viewChild.required<ModalComponent>('successModal');
  private readonly errorModal = viewChild.required(FailureDialogComponent);

  /** A refusal is sent too: the server decides what follows. */
  onAccept(accept: boolean): void {
    if (this.isSending()) return;
    this.isSending.set(true);
    this.answers
      .send('accept-new-terms', this.authorizationService.acceptNewTerms(accept), (answer) =>
        answer?.status ? answer.status === 'success' : undefined,
      )
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe((result) => {
        this.isSending.set(false);
        if (result.state !== 'done') {
          this.errorModal().open();
          return;
        }
        this.acceptNewTermsModal().hide();
        (result.answer ? this.successModal() : this.acceptNewTermsConfirmModal()).show();
      });
  }

  onReview(): void {
    this.acceptNewTermsConfirmModal().hide();
    this.acceptNewTermsModal().show();
  }

  /** The page that opens takes the dialog's place; if it can't be opened, the dialog is still there. */
  onWithdraw(): void {
    void this.compulsoryDialogs.passTerms(`/${config.locale}/payments/withdraw/`);
  }

  onSuccessModalClose(): void {
    void this.successModal().close();
    this.authorizationService.refreshSession();
  }
}
