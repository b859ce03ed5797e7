import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { AuthorizationService } from '../../../session/authorization.service';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { compulsoryAnswer } from '../compulsory-answer';
import { QuickLoginService } from '../../login/mobile/quick-login.service';

const required = () => new FormControl('', { nonNullable: true, validators: Validators.required });

/** Makes the player choose a new password because he has forgotten the old one or the operator requires it. */
@Component({
  selector: 'restart-password',
  imports: [ModalComponent, ReactiveFormsModule],
  templateUrl: './restart-password.component.html',
  styleUrl: '../../dialogs/account-dialog.css',
})
export class RestartPasswordComponent {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly answers = compulsoryAnswer('restart-password');
  private readonly quickLogin = inject(QuickLoginService);
  private readonly modal = viewChild.required<ModalComponent>('modal');
  private readonly successModal = viewChild.required<ModalComponent>('successModal');

  protected readonly fields = [
    { name: 'new_password', label: 'Nowe hasło', placeholder: 'nowe hasło' },
    { name: 'new_password_repeat', label: 'Powtórz hasło', placeholder: 'powtórz nowe hasło' },
  ] as const;
  protected readonly restartPasswordForm = new FormGroup({
    new_password: required(),
    new_password_repeat: required(),
  });
  protected readonly isSending = this.answers.isSending;
  private readonly isWaiting = signal(false);
  private readonly edits = signal(0);
  /** Names of the empty fields to highlight. */
  protected readonly missing = computed(() => {
    this.edits();
    const { controls } = this.restartPasswordForm;
    const isMissing = ({ dirty, invalid }: FormControl) => dirty && invalid && !this.isWaiting();
    return this.fields.map(({ name }) => name).filter((name) => isMissing(controls[name]));
  });

  constructor() {
    this.restartPasswordForm.valueChanges.pipe(takeUntilDestroyed()).subscribe(() => {
      this.isWaiting.set(false);
      this.edits.update((count) => count + 1);
    });
  }

  async onSubmit(): Promise<void> {
    const form = this.restartPasswordForm;
    if (this.isSending()) return;
    if (form.invalid) {
      for (const control of Object.values(form.controls)) control.markAsDirty();
      this.edits.update((count) => count + 1);
      return;
    }
    const passwords = form.getRawValue();
    this.isWaiting.set(true);
    this.modal().clearMessages();
    const login = this.authorizationService.username;
    const result = await this.answers.send(this.authorizationService.changePassword(passwords, true), {
      onAccepted: () => {
        if (login) this.quickLogin.renewPassword(passwords.new_password, login);
      },
    });
    if (!result) return;
    if (result.state !== 'done') return this.modal().errorMessage.set(result.message);
    this.modal().hide();
    this.successModal().show();
  }

  onSuccessModalClose(): void {
    void this.successModal().close();
    this.authorizationService.refreshSession();
  }
}
