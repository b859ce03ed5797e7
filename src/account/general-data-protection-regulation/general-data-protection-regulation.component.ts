import { Component, DestroyRef, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { type Observable, map } from 'rxjs';
import { environment } from '../../environments/environment';
import { AuthorizationService } from '../../session/authorization.service';
import { ModalComponent } from '../../ui/dialogs/modal.component';
import { CompulsoryAnswerService } from '../user-manager/compulsory-answer.service';
import { FailureDialogComponent } from '../user-manager/failure-dialog.component';
import { PersonalDataControllerMessageComponent } from './personal-data-controller-message.component';

const FAILED = 'Operacja nie powiodła się, proszę spróbować późniejlub skontaktować się z Biurem Obsługi Klienta';

/** Asks whether the operator may send offers. Both answers count, but one has to be given; a "no" is asked twice. */
@Component({
  selector: 'general-data-protection-regulation',
  imports: [FailureDialogComponent, ModalComponent, PersonalDataControllerMessageComponent],
  templateUrl: './general-data-protection-regulation.component.html',
  styleUrl: '../user-manager/compulsory-dialog.css',
})
export class GeneralDataProtectionRegulationComponent {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly answers = inject(CompulsoryAnswerService);
  private readonly destroyRef = inject(DestroyRef);

  protected readonly privacyPolicyUrl = environment.gatewaysUrl.cms + environment.cms.privacyPolicyUrl;
  protected readonly isMessageExpanded = signal(false);
  protected readonly isSending = signal(false);
  private readonly consentModal = viewChild.required<ModalComponent>('consentModal');
  private readonly refusalModal = viewChild.required<ModalComponent>('refusalModal');
  private readonly successModal = viewChild.required<ModalComponent>('successModal');
  private readonly errorModal = viewChild.required(FailureDialogComponent);

  onAccept(agreed: boolean): void {
    const request = this.authorizationService
      .setGeneralDataProtectionRegulation(agreed)
      .pipe(map((answer) => answer?.gdpr_personal_data_processing));
    this.send(request, (isSettled) => {
      this.consentModal().hide();
      (isSettled ? this.successModal() : this.refusalModal()).show();
    });
  }

  onConfirm(): void {
    const request = this.authorizationService.generalDataProtectionRegulationConfirmation().pipe(map(() => true));
    this.send(request, () => {
      this.refusalModal().hide();
      this.successModal().show();
    });
  }

  onChangeChoice(): void {
    this.refusalModal().hide();
    this.consentModal().show();
  }

  onSuccessModalClose(): void {
    void this.successModal().close();
    this.authorizationService.refreshSession();
  }

  private send(request: Observable<boolean | undefined>, next: (isSettled: boolean) => void): void {
    if (this.isSending()) return;
    this.isSending.set(true);
    this.answers
      .send('general-data-protection-regulation', request, (isSettled) => isSettled)
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe((result) => {
        this.isSending.set(false);
        if (result.state === 'done') next(result.answer);
        else this.errorModal().open(FAILED);
      });
  }
}
