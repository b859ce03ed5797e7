import { Component, computed, inject, viewChild } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ReactiveFormsModule } from '@angular/forms';
import { AuthorizationService } from '../../../session/authorization.service';
import { commands } from '../../../session/commands';
import { FormFieldsComponent, type TextField, formOf } from '../../../ui/forms/form-fields.component';
import { pauseForm } from '../../../ui/forms/form-field';
import { QuickLoginService } from '../../login/mobile/quick-login.service';
import { FeedbackModalComponent } from '../../dialogs/feedback-modal.component';
import { PasswordChangeService } from './password-change.service';

const PinNotifications = {
  pinFormatError: 'Wprowadź 4 cyfrowy PIN',
  pinsDoNotMatch: 'Pin nie jest taki sam',
} as const;

const password = (name: string, label: string, autocomplete: string): TextField => ({
  ...{ name, label, autocomplete, type: 'password', isOptional: true },
});
const pin = (name: string, label: string): TextField => ({
  ...{ name, label, type: 'password', inputMode: 'numeric', pattern: /^.{0,4}$/, isOptional: true },
});

@Component({
  selector: 'change-password-and-pin',
  imports: [FeedbackModalComponent, FormFieldsComponent, ReactiveFormsModule],
  template: `
    <form [formGroup]="form" (ngSubmit)="onSubmit()">
      <section class="sheet">
        <h2 class="qv-cap">Hasło</h2>
        <form-fields [form]="form" [fields]="passwords" />
      </section>
      @if (hasPin) {
        <section class="sheet">
          <h2 class="qv-cap">pin</h2>
          <form-fields [form]="form" [fields]="pins" />
        </section>
      }
      <section class="sheet">
        <h2 class="qv-cap">hasło bieżące</h2>
        <form-fields [form]="form" [fields]="present" />
        <button
          type="submit"
          class="qv-btn qv-btn-main"
          [disabled]="!isFilled()"
          [attr.aria-busy]="changes.isSending()"
        >
          <span class="qv-cap">zapisz zmiany</span>
        </button>
      </section>
    </form>
    <feedback-modal [hasButton]="false" />
  `,
  styleUrl: '../../pages/page.css',
})
export class ChangePasswordAndPinComponent {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly passwordChange = inject(PasswordChangeService);
  private readonly feedback = viewChild.required(FeedbackModalComponent);
  protected readonly changes = commands();
  protected readonly hasPin = inject(QuickLoginService).isOffered;

  protected readonly passwords = [
    password('new_password', 'Nowe hasło', 'new-password'),
    password('new_password_repeat', 'Powtórz hasło', 'new-password'),
  ];
  protected readonly pins = [pin('new_pin', 'Nowy pin'), pin('new_pin_repeat', 'Potwórz pin')];
  protected readonly present = [password('old_password', 'Hasło bieżące', 'current-password')];
  protected readonly form = formOf([...this.passwords, ...this.pins, ...this.present]);

  private readonly changed = toSignal(this.form.valueChanges);
  protected readonly isFilled = computed(() => {
    this.changed();
    const isPair = (fields: readonly TextField[]) => fields.every(({ name }) => this.typed(name));
    return !!this.typed('old_password') && (isPair(this.passwords) || isPair(this.pins));
  });

  async onSubmit(): Promise<void> {
    if (!this.isFilled() || this.changes.isSending()) return;
    const old_password = this.typed('old_password')!;
    const typed = { new_password: this.typed('new_password'), new_password_repeat: this.typed('new_password_repeat') };
    const hasNewPassword = !!typed.new_password || !!typed.new_password_repeat;
    const passwords = {
      old_password,
      ...(hasNewPassword ? typed : { new_password: old_password, new_password_repeat: old_password }),
    };
    const pin = this.typed('new_pin');
    const pinProblem = pin && this.problemOf(pin, this.typed('new_pin_repeat'));

    const reopen = pauseForm(this.form);
    const result = await this.passwordChange.send(this.changes, passwords, pinProblem ? undefined : pin);
    reopen();
    if (!result) return;
    for (const control of Object.values(this.form.controls)) control.setValue('');
    if (result.state !== 'done') this.fail(result.message);
    else if (pinProblem) this.fail(pinProblem, ...(hasNewPassword ? ['Nowe hasło zostało zapisane.'] : []));
    else this.feedback().show({ title: 'Zapisywanie danych\nZmiana zakończona sukcesem', lines: ['sukces'] });
  }

  private problemOf(pin: string, repeat?: string): string | undefined {
    if (!this.authorizationService.validatePin(pin)) return PinNotifications.pinFormatError;
    return pin === repeat ? undefined : PinNotifications.pinsDoNotMatch;
  }

  private fail(...lines: string[]): void {
    this.feedback().show({ isError: true, title: 'Zapisywanie danych\nBłąd', lines });
  }

  /** Returns the text of a field, or undefined if the player hasn't touched the field. Undefined values aren't sent. */
  private typed(name: string): string | undefined {
    const { value, dirty } = this.form.controls[name]!;
    return dirty ? (value as string) : undefined;
  }
}
