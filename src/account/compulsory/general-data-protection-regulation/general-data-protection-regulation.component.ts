import { Component, inject, viewChild } from '@angular/core';
import type { Command } from '../../../core/requests/command';
import { environment } from '../../../environments/environment';
import { AuthorizationService } from '../../../session/authorization.service';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { compulsoryAnswer } from '../compulsory-answer';
import { LogOutButtonComponent } from '../log-out-button.component';
import { FailureDialogComponent } from '../../dialogs/failure-dialog.component';
import { ContactConsentWordsComponent } from '../../data-protection/contact-consent-words.component';
import { DataProtectionDeclarationComponent } from '../../data-protection/data-protection-declaration.component';
import { PersonalDataControllerMessageComponent } from '../../data-protection/personal-data-controller-message.component';
import { UnfoldingTextComponent } from '../../data-protection/unfolding-text.component';

const FAILED = 'Operacja nie powiodła się, proszę spróbować późniejlub skontaktować się z Biurem Obsługi Klienta';

/**
 * Asks whether the operator may send advertising to the player. He has to answer, and after a "no" he is asked a second
 * time.
 */
@Component({
  selector: 'general-data-protection-regulation',
  imports: [
    ContactConsentWordsComponent,
    DataProtectionDeclarationComponent,
    FailureDialogComponent,
    LogOutButtonComponent,
    ModalComponent,
    PersonalDataControllerMessageComponent,
    UnfoldingTextComponent,
  ],
  templateUrl: './general-data-protection-regulation.component.html',
  styleUrl: '../../dialogs/account-dialog.css',
})
export class GeneralDataProtectionRegulationComponent {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly answers = compulsoryAnswer('general-data-protection-regulation');

  protected readonly privacyPolicyUrl = environment.gatewaysUrl.cms + environment.cms.privacyPolicyUrl;
  protected readonly isSending = this.answers.isSending;
  private readonly consentModal = viewChild.required<ModalComponent>('consentModal');
  private readonly refusalModal = viewChild.required<ModalComponent>('refusalModal');
  private readonly successModal = viewChild.required<ModalComponent>('successModal');
  private readonly errorModal = viewChild.required(FailureDialogComponent);

  async onAccept(agreed: boolean): Promise<void> {
    const answer = await this.send(this.authorizationService.setGeneralDataProtectionRegulation(agreed), !agreed);
    if (answer === undefined) return;
    this.consentModal().hide();
    (answer ? this.successModal() : this.refusalModal()).show();
  }

  async onConfirm(): Promise<void> {
    const answer = await this.send(this.authorizationService.generalDataProtectionRegulationConfirmation());
    if (answer === undefined) return;
    this.refusalModal().hide();
    this.successModal().show();
  }

  onChangeChoice(): void {
    this.refusalModal().hide();
    this.consentModal().show();
  }

  onSuccessModalClose(): void {
    void this.successModal().close();
    this.authorizationService.refreshSession();
  }

  private async send(command: Command, isNo = false): Promise<unknown> {
    const result = await this.answers.send(command, { isNo });
    if (result?.state === 'done') return result.answer;
    if (result) this.errorModal().open(result.state === 'unknown' ? result.message : FAILED);
    return undefined;
  }
}
