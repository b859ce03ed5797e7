/*
 * Shows the form of one withdrawal method and sends the withdrawal. Typed values live in form
 * controls, while the country, card and account are picked in dialogs and read from `chosen`;
 * `confirmWithdrawForMobile` joins both into one body. A refusal is written back onto the form. An
 * accepted withdrawal leads to the page of pending withdrawals and, if the answer has a link, on
 * to that address.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ReactiveFormsModule } from '@angular/forms';
import { MatCheckbox } from '@angular/material/checkbox';
import { Router } from '@angular/router';
import type { Observable } from 'rxjs';
import { SnackbarService } from '../../../core/messages/snackbar.service';
import { config } from '../../../environments/config';
import type { PaymentField, PaymentMethodDetails, PaymentSubmitResponse } from '../../../records/payments.model';
import { AuthorizationService } from '../../../session/authorization.service';
import { FieldMessageComponent } from '../../../ui/forms/field-message.component';
import { SERVER_SIDE } from '../../../ui/forms/server-messages';
import { LoadingStateComponent } from '../../../ui/views/loading-state.component';
import { withdrawalBody } from '../form/payment-body';
import { CARD_CHOOSER, type Chooser, PaymentChoiceComponent } from '../form/payment-choice.component';
import { PaymentFieldComponent } from '../form/payment-field.component';
import { type Choices, PaymentFormBase } from '../form/payment-form';
import { showRefusal } from '../form/payment-submission';
import { UnknownPaymentComponent } from '../form/unknown-payment.component';

/** Fields whose value is chosen in a dialog. They have no form control. */
const CHOOSERS = {
  country: { title: 'Wybierz kraj' },
  credit_card: CARD_CHOOSER,
  used_account: {
    title: 'Wybierz konto',
    extra: { entry: 'Dodaj nowe konto', shown: 'Add a new account' },
  },
};

@Component({
  selector: 'withdraw-method',
  imports: [
    FieldMessageComponent,
    LoadingStateComponent,
    MatCheckbox,
    PaymentChoiceComponent,
    PaymentFieldComponent,
    ReactiveFormsModule,
    UnknownPaymentComponent,
  ],
  templateUrl: './withdraw-method.component.html',
  styleUrl: '../form/payment-form.css',
})
export class WithdrawMethodComponent extends PaymentFormBase {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly router = inject(Router);
  private readonly snackbar = inject(SnackbarService);

  protected readonly kind = 'withdrawal';
  protected readonly choosers: Partial<Record<string, Chooser>> = CHOOSERS;
  private readonly userCountry = toSignal(this.authorizationService.getUserCountry());
  /**
   * Starts from the player's own country, if the method offers it, and lets anything picked in a
   * dialog replace it, because `picked` is spread last. Until the country has loaded, no choice
   * matches and `country` is undefined.
   */
  protected readonly chosen = computed((): Choices => {
    const countries = this.details.value()?.fields.find(({ name }) => name === 'country')?.choices;
    return { country: countries?.find(({ value }) => String(value) === this.userCountry()), ...this.picked() };
  });

  /**
   * Whether the withdrawal has been accepted and the next page is opening. A second tap would withdraw the money again.
   */
  protected readonly isAccepted = signal(false);
  protected readonly formMessage = computed(() => {
    // The errors of a form are not signals. Without this read, the computed value would not be
    // worked out again when they change.
    this.formChange();
    return this.form.getError(SERVER_SIDE) as string | null;
  });

  toggleWithdrawalFormVisiblity(): boolean {
    this.visible.update((isVisible) => !isVisible);
    if (!this.visible()) this.emptyFields();
    return this.visible();
  }

  protected override readDetails(): Observable<PaymentMethodDetails> {
    return this.paymentService.getWithdrawMethodDetails(this.id());
  }
  protected override addControls(fields: readonly PaymentField[]): void {
    // `amount` is added here so that the form has it even when the service doesn't list it among
    // the fields.
    for (const { name } of [{ name: 'amount' }, ...fields]) if (!(name in CHOOSERS)) this.controlOf(name);
  }

  protected isHidden({ hide_when_select }: PaymentField): boolean {
    // A marked field disappears once a card or an account is chosen; choosing only a country hides
    // nothing.
    return !!hide_when_select && !!(this.chosen()['credit_card'] || this.chosen()['used_account']);
  }

  protected async confirmWithdrawForMobile(): Promise<void> {
    if (this.isAccepted()) return;
    const { country, credit_card: creditCard, used_account: account } = this.chosen();
    // The country is left out unless one is chosen and `isCountrySent` agrees.
    const body = withdrawalBody(this.form.getRawValue(), this.id(), {
      country: country && this.isCountrySent() ? String(country.value) : undefined,
      creditCard: creditCard?.value,
      account: account?.value,
    });
    const refusal = await this.submission.send(
      body,
      () => this.paymentService.postWithdrawMethod(this.id(), body),
      (answer) => this.goOn(answer),
    );
    // A hidden field can't show its message, so `showRefusal` adds those words to the error of the
    // whole form, which `formMessage` displays.
    if (refusal) showRefusal(this.form, refusal, { hidden: this.hiddenFields() });
  }

  private hiddenFields(): string[] {
    const fields = this.details.value()?.fields ?? [];
    return fields.filter((field) => this.isHidden(field)).map(({ name }) => name);
  }

  private goOn({ payment_link: link, message }: PaymentSubmitResponse): void {
    // Stands before the check below, so it runs even if the player has left the page.
    this.authorizationService.intervalBalanceRequest();
    // If the player has gone to another page in the meantime, he stays there.
    if (!this.destroyRef.destroyed) {
      // If the form was closed in the meantime, a notice has already shown this message.
      if (message && this.visible()) this.snackbar.show({ content: message });
      this.isAccepted.set(true);
      // `finally` unlocks the form also when the navigation fails or is cancelled; otherwise
      // `isAccepted` would block every later attempt.
      void this.router
        .navigateByUrl(`/${config.locale}/platnosci/oczekujace-wyplaty`)
        .finally(() => this.isAccepted.set(false));
    }
    // Outside the check above, so a link is followed even after this component has been destroyed.
    if (link) this.redirect(link);
  }

  private isCountrySent(): boolean {
    const own = this.chosen()['country']?.visible_fields;
    const usual = this.details.value()?.default_visible_withdrawal_fields;
    // The chosen country's own list decides if there is one, even an empty one: `['city']` or `[]`
    // means the country isn't sent. Without it the method's default list decides, and there a
    // missing or empty list means that it is sent.
    return own ? own.includes('country') : !usual?.length || usual.includes('country');
  }

  /** Clears all fields except the amount, which is still there when the form opens again. */
  private emptyFields(): void {
    // The amount is read before the reset, which would clear it too. The default covers a form
    // that has no `amount` control yet.
    const { amount = '' } = this.form.getRawValue();
    this.form.reset({ amount });
  }
}
