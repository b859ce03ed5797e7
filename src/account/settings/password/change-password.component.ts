import { Component, inject, viewChild } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { commands } from '../../../session/commands';
import { FormFieldsComponent, type TextField, formOf } from '../../../ui/forms/form-fields.component';
import { pauseForm } from '../../../ui/forms/form-field';
import { FeedbackModalComponent } from '../../dialogs/feedback-modal.component';
import { type Passwords, PasswordChangeService } from './password-change.service';

const field = (name: string, label: string, autocomplete = 'new-password'): TextField => ({
  ...{ name, label, autocomplete, type: 'password', isOptional: true },
});

@Component({
  selector: 'change-password',
  imports: [FeedbackModalComponent, FormFieldsComponent, ReactiveFormsModule],
  template: `
    <form class="sheet" [formGroup]="form" (ngSubmit)="onSubmit()">
      <h2>Hasło</h2>
      <form-fields [form]="form" [fields]="fields" />
      <p class="qv-banner">Pamiętaj aby nigdy nie udostępniać swojego hasła innym osobom.</p>
      <button type="submit" class="qv-btn qv-btn-main" [attr.aria-busy]="changes.isSending()">
        <span class="qv-cap">zapisz zmiany</span>
      </button>
    </form>
    <feedback-modal />
  `,
  styleUrl: '../../pages/page.css',
})
export class ChangePasswordComponent {
  private readonly passwordChange = inject(PasswordChangeService);
  private readonly feedback = viewChild.required(FeedbackModalComponent);
  protected readonly changes = commands();

  protected readonly fields = [
    field('old_password', 'Aktualne hasło', 'current-password'),
    field('new_password', 'Nowe hasło'),
    field('new_password_repeat', 'Powtórz hasło'),
  ];
  protected readonly form = formOf(this.fields);

  async onSubmit(): Promise<void> {
    if (this.changes.isSending()) return;
    const passwords = this.form.getRawValue() as Passwords;
    if (!Object.values(passwords).every(Boolean)) {
      this.feedback().show({ isError: true, lines: ['Wszystkie pola są wymagane.'] });
      return;
    }
    const reopen = pauseForm(this.form);
    const result = await this.passwordChange.send(this.changes, passwords);
    reopen();
    if (!result) return;
    // Keeps the typed passwords only if the server has refused the change. Otherwise, the password may have changed,
    // and sending the old password again could lock the account.
    if (result.state !== 'refused') for (const control of Object.values(this.form.controls)) control.setValue('');
    if (result.state === 'done') this.feedback().show({ lines: ['Dane zostały pomyślnie zapisane.'] });
    else this.feedback().show({ isError: true, lines: [result.message] });
  }
}
