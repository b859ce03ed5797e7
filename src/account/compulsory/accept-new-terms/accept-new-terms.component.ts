import { NgTemplateOutlet } from '@angular/common';
import { Component, inject, viewChild } from '@angular/core';
import { Router } from '@angular/router';
import { config } from '../../../environments/config';
import { environment } from '../../../environments/environment';
import { AuthorizationService } from '../../../session/authorization.service';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { PersonalDataControllerMessageComponent } from '../../data-protection/personal-data-controller-message.component';
import { UnfoldingTextComponent } from '../../data-protection/unfolding-text.component';
import { compulsoryAnswer } from '../compulsory-answer';
import { LogOutButtonComponent } from '../log-out-button.component';
import { FailureDialogComponent } from '../../dialogs/failure-dialog.component';

/** Asks the player to accept the current terms. Until he accepts them, he can withdraw money but not play. */
@Component({
  selector: 'accept-new-terms',
  imports: [
    FailureDialogComponent,
    LogOutButtonComponent,
    ModalComponent,
    NgTemplateOutlet,
    PersonalDataControllerMessageComponent,
    UnfoldingTextComponent,
  ],
  templateUrl: './accept-new-terms.component.html',
  styleUrl: '../../dialogs/account-dialog.css',
})
export class AcceptNewTermsComponent {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly router = inject(Router);
  private readonly answers = compulsoryAnswer('accept-new-terms');

  protected readonly privacyPolicyUrl = `${environment.gatewaysUrl.cms}${config.locale}/${environment.cms.privacyPolicyUrl}`;
  protected readonly isSending = this.answers.isSending;
  private readonly acceptNewTermsModal = viewChild.required<ModalComponent>('acceptNewTermsModal');
  private readonly acceptNewTermsConfirmModal = viewChild.required<ModalComponent>('acceptNewTermsConfirmModal');
  private readonly successModal = viewChild.required<ModalComponent>('successModal');
  private readonly errorModal = viewChild.required(FailureDialogComponent);

  /** Sends the player's "yes" or "no". After a "no", a second dialog asks him again, even if the request has failed. */
  async onAccept(accept: boolean): Promise<void> {
    const result = await this.answers.send(this.authorizationService.acceptNewTerms(accept), { isNo: !accept });
    if (!result) return;
    if (accept && result.state !== 'done')
      return this.errorModal().open(result.state === 'unknown' ? result.message : undefined);
    this.acceptNewTermsModal().hide();
    (result.state === 'done' && result.answer ? this.successModal() : this.acceptNewTermsConfirmModal()).show();
  }

  onReview(): void {
    this.acceptNewTermsConfirmModal().hide();
    this.acceptNewTermsModal().show();
  }

  /**
   * The dialog closes by itself when the withdrawal page opens. Don't close the dialog earlier: if the page failed to
   * load, the player could use the app without accepting the terms.
   */
  onWithdraw(): void {
    void this.router.navigateByUrl(`/${config.locale}/payments/withdraw/`);
  }

  onSuccessModalClose(): void {
    void this.successModal().close();
    this.authorizationService.refreshSession();
  }
}
