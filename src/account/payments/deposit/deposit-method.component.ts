import { Location } from '@angular/common';
import { Component, afterNextRender, computed, effect, inject, input, output, signal, untracked } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ReactiveFormsModule, Validators } from '@angular/forms';
import { MatCheckbox } from '@angular/material/checkbox';
import { RouterLink } from '@angular/router';
import type { Observable } from 'rxjs';
import type { PaymentBonus } from '../../../core/content/documents';
import { SnackbarService } from '../../../core/messages/snackbar.service';
import { TapShieldService } from '../../../core/page/tap-shield.service';
import {
  type BlikApplication,
  PaymentAction,
  type PaymentField,
  type PaymentFieldChoice,
  type PaymentMethodDetails,
  type PaymentSubmitResponse,
} from '../../../records/payments.model';
import { AuthorizationService } from '../../../session/authorization.service';
import { NavigationService } from '../../../session/navigation/navigation.service';
import { FieldMessageComponent } from '../../../ui/forms/field-message.component';
import { SERVER_SIDE } from '../../../ui/forms/server-messages';
import { LoadingStateComponent } from '../../../ui/views/loading-state.component';
import { PreloaderComponent } from '../../../ui/views/preloader.component';
import { AddBankAccountComponent } from '../form/add-bank-account.component';
import { depositBody } from '../form/payment-body';
import { CARD_CHOOSER, type Chooser, PaymentChoiceComponent } from '../form/payment-choice.component';
import { PaymentFieldComponent } from '../form/payment-field.component';
import { PaymentFormBase } from '../form/payment-form';
import { CONFIRM_ON_PHONE, PAID, UNKNOWN_OUTCOME } from '../form/payment-outcome';
import { showRefusal } from '../form/payment-submission';
import { UnknownPaymentComponent } from '../form/unknown-payment.component';
import { type BlikEnd, type BlikPayment, BlikPaymentsService, NOT_CONFIRMED } from './blik-payments.service';
import type { BonusChoice } from './bonus-chooser.component';
import { CashvioDepositComponent } from './cashvio-deposit.component';
import { DepositBonusComponent } from './deposit-bonus.component';
import { type NextStep, NextSteps, WAITS_AT_PROVIDER } from './next-steps.service';

const ACCOUNT_ADDED = 'Konto bankowe zostało dodane. Aby dokonać wpłaty, wybierz jeszcze „Potwierdź”.';
const CHOOSE_APPLICATION = 'Wybierz swoją aplikację';
const REDIRECT = 'Za 2 sekundy zostaniesz przekierowany do zewnętrznej strony.';

export type ChosenOutside = BonusChoice & { amount: string };

type Stage =
  | { name: 'fields' | 'sending' | 'redirect' | 'paid' }
  | { name: 'blik'; payment: BlikPayment }
  | { name: 'provider'; page: string }
  /** The deposit has been sent. The player can check its state in the payment history. */
  | { name: 'sent'; text: string; isAccepted: boolean };

/** Shown to a player who returns from the bank's page with the back button, so that he doesn't pay twice. */
const BANK_PAGE_IS_OPEN: Stage = {
  name: 'sent',
  text: 'Strona płatności jest otwarta. Stan wpłaty sprawdzisz w historii płatności.',
  isAccepted: false,
};

/**
 * State of an entry in the browser's history. `bankPage` is set when the player leaves for a bank's page. It contains
 * the deposit method and the hash of his login.
 */
interface HistoryState {
  bankPage?: { method: number; player?: string };
}

/** The form of one deposit method, including all steps until the money has arrived. */
@Component({
  selector: 'deposit-method',
  imports: [
    AddBankAccountComponent,
    CashvioDepositComponent,
    DepositBonusComponent,
    FieldMessageComponent,
    LoadingStateComponent,
    MatCheckbox,
    PaymentChoiceComponent,
    PaymentFieldComponent,
    PreloaderComponent,
    ReactiveFormsModule,
    RouterLink,
    UnknownPaymentComponent,
  ],
  templateUrl: './deposit-method.component.html',
  styleUrls: ['../form/payment-form.css', './deposit-method.component.css'],
})
export class DepositMethodComponent extends PaymentFormBase {
  static readonly TRANSFER_AMOUNTS = [10, 20, 50, 100];

  /** Amount and bonus that the player has already chosen on the page. The form then doesn't ask for them. */
  readonly chosenOutside = input<ChosenOutside>();
  /**
   * Emits the amount and bonus of an unfinished deposit when the player returns to it. The page around this form then
   * shows them again.
   */
  readonly resumed = output<ChosenOutside>();
  readonly amountFromOutsideError = output<string>();

  private readonly authorizationService = inject(AuthorizationService);
  private readonly blikPayments = inject(BlikPaymentsService);
  private readonly nextSteps = inject(NextSteps);
  private readonly location = inject(Location);
  private readonly snackbar = inject(SnackbarService);
  private readonly tapShield = inject(TapShieldService);
  protected readonly navigationService = inject(NavigationService);

  protected readonly kind = 'deposit';
  protected readonly selectedBonus = signal<PaymentBonus | null>(null);
  private readonly paymentBonuses = toSignal(this.paymentService.paymentBonuses);
  protected readonly bonuses = computed(() => {
    const keys = this.details.value()?.bonuses?.map(({ pk }) => pk) ?? [];
    return this.paymentBonuses()?.filter(({ code }) => keys.includes(Number(code)));
  });

  private readonly reached = signal<Stage>({ name: 'fields' });
  /**
   * The unfinished BLIK payment of this deposit method. The `computed` must stay. Without it, a change to another
   * method's BLIK payment would reopen a message that the player has closed.
   */
  private readonly blikPayment = computed(() => this.blikPayments.ofMethod(this.id()));
  protected readonly stage = computed((): Stage =>
    this.submission.isSending() ? { name: 'sending' } : this.reached(),
  );
  protected readonly texts = { provider: WAITS_AT_PROVIDER, confirm: CONFIRM_ON_PHONE, paid: PAID, redirect: REDIRECT };
  protected readonly amounts = DepositMethodComponent.TRANSFER_AMOUNTS;
  protected readonly blikApplications = signal<readonly BlikApplication[]>([]);
  protected readonly applicationChoices = computed(() =>
    this.blikApplications().map(({ applicationCode: value, applicationName }) => ({
      value,
      display_name: applicationName,
    })),
  );
  protected readonly choosers: Partial<Record<string, Chooser>> = {
    credit_card: CARD_CHOOSER,
    application: { title: CHOOSE_APPLICATION },
  };

  /** Server messages about the form and its text fields. Checkboxes and lists show their own messages. */
  protected readonly alert = computed(() => {
    this.formChange();
    const typed = (this.details.value()?.fields ?? []).filter(isTyped).map(({ name }) => this.form.get([name]));
    return [this.form, ...typed]
      .map((one) => one?.getError(SERVER_SIDE) as string | undefined)
      .filter(Boolean)
      .join(' ');
  });
  protected readonly needsBankAccount = computed(() => {
    this.formChange();
    return this.form.hasError('bank_account');
  });

  constructor() {
    super();
    effect(() => {
      // Shows an unfinished BLIK payment, even if it was started before this form was opened.
      const payment = this.blikPayment();
      if (payment) untracked(() => this.showBlik(payment));
    });
    effect(() => {
      const { bankPage } = this.historyState;
      if (bankPage?.method !== this.id() || bankPage.player !== this.session.playerHash()) return;
      this.reached.set(BANK_PAGE_IS_OPEN);
      this.visible.set(true);
      this.noteInHistory(undefined);
    });
    effect((onGone) => {
      const method = this.id();
      const leave = untracked(() => this.nextSteps.register(method, (step) => this.showStep(step)));
      onGone(leave);
    });
    effect(() => {
      this.stage();
      afterNextRender(() => this.bringIntoView(), { injector: this.injector });
    });
  }

  toggleVisibility(): boolean {
    if (this.visible()) this.close();
    else this.loadAndShow();
    return this.visible();
  }

  loadAndShow(): void {
    // The form appears only after the server's response, and pushes down the payment methods below it. Their buttons
    // ignore taps for a moment.
    this.tapShield.guard();
    this.visible.set(true);
  }

  close(): void {
    this.visible.set(false);
  }

  /** Returns to the form's fields, which keep their values. */
  cancelConfirmation(): void {
    // A deposit that is being sent can't be cancelled. Showing the fields again would invite the player to pay twice.
    if (['sending', 'redirect'].includes(this.stage().name)) return;
    if (this.stage().name === 'provider') return this.leaveProvider({ isPaid: false });
    if (this.reached() === BANK_PAGE_IS_OPEN) this.noteInHistory(undefined);
    this.reached.set({ name: 'fields' });
  }

  /**
   * Called when the player has left the provider's page. He may have paid even if no payment was reported, so the
   * amount is cleared to keep him from paying it twice.
   */
  protected leaveProvider({ isPaid }: { isPaid: boolean }): void {
    this.nextSteps.end(this.id());
    this.form.get('amount')?.setValue('');
    this.reached.set({ name: isPaid ? 'paid' : 'fields' });
  }

  protected override readDetails(): Observable<PaymentMethodDetails> {
    return this.paymentService.getDepositMethodDetails(this.id());
  }
  protected override addControls(fields: readonly PaymentField[]): void {
    for (const { name, type } of fields) {
      // The fields for a saved card and for a banking app get a control when the player has chosen a card or an app.
      // Until then, they aren't sent.
      if (name === 'credit_card' || name === 'application') continue;
      const control = this.controlOf(name);
      if (type === 'checkbox') control.setValidators(Validators.requiredTrue);
    }
  }

  protected isHidden({ name, hidden, hide_when_select }: PaymentField): boolean {
    if (name === 'amount' && this.chosenOutside()) return true;
    const isAsked = name === 'application' && this.blikApplications().length > 0;
    const card = this.picked()['credit_card'];
    // The server's list of saved cards may also contain an entry for adding a new card.
    const isSaved = !!card && card.display_name !== CARD_CHOOSER.extra.shown;
    return (!!hidden && !isAsked) || (!!hide_when_select && isSaved);
  }

  protected override isAlerted(name: string): boolean {
    return super.isAlerted(name) || this.form.hasError(SERVER_SIDE);
  }

  protected isAmount(amount: number): boolean {
    this.formChange();
    return this.form.get('amount')?.value === String(amount);
  }

  protected setAmountValue(amount: string): void {
    this.controlOf('amount').setValue(amount);
  }

  /** The first tap on the amount field clears it. Further taps just move the cursor. */
  protected clearInput({ target }: Event): void {
    if (target !== document.activeElement) this.setAmountValue('');
  }

  protected override choose(field: string, choice: PaymentFieldChoice | null): void {
    super.choose(field, choice);
    if (choice) this.controlOf(field).setValue(choice.value);
    else this.form.removeControl(field);
  }

  protected async confirmDeposit(): Promise<void> {
    const details = this.details.value();
    if (this.stage().name !== 'fields' || !details) return;
    this.nextSteps.end(this.id());
    const outside = this.chosenOutside();
    if (outside) this.setAmountValue(outside.amount);
    const body = depositBody(
      this.form.getRawValue(),
      this.id(),
      details.fields,
      outside ?? { bonus: this.selectedBonus() },
    );
    const refusal = await this.submission.send(
      body,
      () => this.paymentService.postDepositMethod(this.id(), body),
      (answer) => this.goOn(answer),
    );
    if (refusal) this.tellRefusal(refusal);
  }

  protected goOnWithAccount(): void {
    this.form.setErrors(null);
    this.snackbar.show({ content: ACCOUNT_ADDED });
  }

  private goOn({ message, payment_link: link, run_action: action, options }: PaymentSubmitResponse): void {
    if (link) this.leaveFor(link);
    else if (action === PaymentAction.BlikMessage && options?.reference_no)
      this.blikPayments.follow(this.id(), options.reference_no);
    else if (action === PaymentAction.BlikApplications && options?.applications?.length) {
      const entered = {
        values: this.form.getRawValue(),
        choice: this.chosenOutside() ?? { bonus: this.selectedBonus() },
      };
      this.nextSteps.show(this.id(), { name: 'applications', applications: options.applications, ...entered });
    } else if (action === PaymentAction.Provider)
      this.nextSteps.show(this.id(), { name: 'provider', page: options!.iframe_src! });
    else {
      this.authorizationService.intervalBalanceRequest();
      // If the server sends no message, the outcome of the payment is unknown.
      this.reached.set({ name: 'sent', text: message || UNKNOWN_OUTCOME, isAccepted: !!message });
    }
  }

  /** Shows the next step of a deposit, even if the deposit was sent before this form was opened. */
  private showStep(step: NextStep): void {
    if (step.name === 'provider') this.reached.set(step);
    else {
      const isReminder = this.blikApplications().length > 0;
      this.blikApplications.set(step.applications);
      for (const [name, value] of Object.entries(step.values)) this.controlOf(name).setValue(value);
      this.selectedBonus.set(step.choice.bonus ?? null);
      if (isReminder) this.form.setErrors({ [SERVER_SIDE]: CHOOSE_APPLICATION });
      this.resumed.emit({ ...step.choice, amount: String(step.values['amount'] ?? '') });
    }
    this.loadAndShow();
  }

  private leaveFor(link: string): void {
    this.reached.set({ name: 'redirect' });
    this.redirect(link, () => {
      if (this.destroyRef.destroyed) return;
      this.form.get('amount')?.setValue('');
      this.reached.set(BANK_PAGE_IS_OPEN);
      this.noteInHistory({ method: this.id(), player: this.session.playerHash() });
    });
  }

  private get historyState(): HistoryState {
    return (this.location.getState() ?? {}) as HistoryState;
  }

  /**
   * Remembers in the browser's history that the player has left for a bank's page. When he comes back, the app may have
   * been reloaded and this form closed.
   */
  private noteInHistory(bankPage: HistoryState['bankPage']): void {
    this.location.replaceState(this.location.path(true), '', { ...this.historyState, bankPage });
  }

  private showBlik(payment: BlikPayment): void {
    this.reached.set({ name: 'blik', payment });
    payment.onEnd = (end) => this.endBlik(payment, end);
  }

  private endBlik(payment: BlikPayment, end: BlikEnd): boolean {
    const stage = this.reached();
    // The form no longer shows this payment.
    if (stage.name !== 'blik' || stage.payment !== payment) return false;
    this.reached.set({ name: end.isPaid ? 'paid' : 'fields' });
    const isSeen = this.visible() && !this.destroyRef.destroyed;
    if (isSeen) this.tapShield.pauseBackButton();
    if (!end.isPaid && isSeen) this.tellRefusal(end.refusal, NOT_CONFIRMED);
    return isSeen;
  }

  private tellRefusal(refusal: object, otherwise?: string): void {
    const { others } = showRefusal(this.form, refusal, {
      choose: (texts) => texts.join(','),
      isDetailFirst: true,
      otherwise,
    });
    if (others['bank_account']) this.form.setErrors({ ...this.form.errors, bank_account: true });
    const amountError = this.form.get('amount')?.getError(SERVER_SIDE) as string | undefined;
    if (amountError) this.amountFromOutsideError.emit(amountError);
  }

  /** Each step of a deposit changes the form's height, which may push the form off the screen. */
  private bringIntoView(): void {
    if (!this.visible()) return;
    const mark = this.element.querySelector('.is-alerted');
    if (mark) mark.scrollIntoView({ block: 'center' });
    else this.scrollToMethod();
  }
}

const isTyped = ({ type }: PaymentField): boolean => type !== 'checkbox' && type !== 'select';
