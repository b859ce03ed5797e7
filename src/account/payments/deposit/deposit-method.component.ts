import {
  Component,
  DestroyRef,
  ElementRef,
  Injector,
  afterNextRender,
  computed,
  effect,
  inject,
  input,
  output,
  signal,
  untracked,
} from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { FormControl, FormRecord, ReactiveFormsModule, Validators } from '@angular/forms';
import { MatCheckbox } from '@angular/material/checkbox';
import { RouterLink } from '@angular/router';
import { filter, take, tap, timer } from 'rxjs';
import type { PaymentBonus } from '../../../core/content/documents';
import { TapShieldService } from '../../../core/page/tap-shield.service';
import { reading } from '../../../core/requests/loaded';
import {
  type BlikApplication,
  PaymentAction,
  type PaymentField,
  type PaymentFieldChoice,
  type PaymentMethodDetails,
  type PaymentSubmitResponse,
} from '../../../records/payments.model';
import { NavigationService } from '../../../session/navigation/navigation.service';
import { PlayerSession } from '../../../session/player-session';
import { FieldMessageComponent } from '../../../ui/forms/field-message.component';
import { SERVER_SIDE } from '../../../ui/forms/server-messages';
import { LoadingStateComponent } from '../../../ui/views/loading-state.component';
import { PreloaderComponent } from '../../../ui/views/preloader.component';
import { AddBankAccountComponent } from '../add-bank-account.component';
import { type BlikEnd, type BlikPayment, BlikPaymentsService, NOT_CONFIRMED } from '../blik-payments.service';
import { type DepositExtras, type PaymentBody, depositBody } from '../payment-body';
import { PaymentCaptionComponent } from '../payment-caption.component';
import { CARD_CHOOSER, type Chooser, PaymentChoiceComponent } from '../payment-choice.component';
import { CONFIRM_ON_PHONE, PAID, REDIRECT_DELAY, UNKNOWN_OUTCOME } from '../payment-outcome';
import { paymentSubmission, showRefusal } from '../payment-submission';
import { PaymentService } from '../payment.service';
import { scrollToMethod, showInView } from '../show-in-view';
import { CashvioDepositComponent } from './cashvio-deposit.component';
import { DepositBonusComponent } from './deposit-bonus.component';

type Value = PaymentBody[string];
type Choice = Pick<PaymentFieldChoice, 'value' | 'display_name'>;

/** Where the money is on its way. */
type Stage =
  | { name: 'fields' | 'sending' | 'redirect' | 'paid' }
  | { name: 'blik'; payment: BlikPayment }
  | { name: 'provider'; page: string }
  /** Without the server's words nobody knows what becomes of the payment. */
  | { name: 'accepted'; message?: string };

/** The form of one deposit method, as the payment service describes it, and all that follows until the money is there. */
@Component({
  selector: 'deposit-method',
  imports: [
    AddBankAccountComponent,
    CashvioDepositComponent,
    DepositBonusComponent,
    FieldMessageComponent,
    LoadingStateComponent,
    MatCheckbox,
    PaymentCaptionComponent,
    PaymentChoiceComponent,
    PreloaderComponent,
    ReactiveFormsModule,
    RouterLink,
  ],
  templateUrl: './deposit-method.component.html',
  styleUrls: ['../payment-form.css', './deposit-method.component.css'],
})
export class DepositMethodComponent {
  static readonly TRANSFER_AMOUNTS = [10, 20, 50, 100];

  readonly id = input.required<number>();
  /** An amount and a bonus that were chosen outside: the form then offers none of its own. */
  readonly chosenOutside = input<DepositExtras & { amount: string }>();
  /** The form has done its work and wants to be closed. */
  readonly depositMethodVisibility = output<number>();
  readonly amountFromOutsideError = output<string>();

  private readonly paymentService = inject(PaymentService);
  private readonly blikPayments = inject(BlikPaymentsService);
  private readonly session = inject(PlayerSession);
  private readonly destroyRef = inject(DestroyRef);
  private readonly tapShield = inject(TapShieldService);
  private readonly injector = inject(Injector);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  protected readonly navigationService = inject(NavigationService);

  readonly visible = signal(false);

  protected readonly selectedBonus = signal<PaymentBonus | null>(null);
  protected readonly form = new FormRecord<FormControl<Value>>({});
  private readonly formChange = toSignal(this.form.events);
  protected readonly details = reading({
    wish: toObservable(this.visible).pipe(filter(Boolean), take(1)),
    read: () =>
      this.paymentService.getDepositMethodDetails(this.id()).pipe(tap((details) => this.addControls(details))),
  });
  private readonly paymentBonuses = toSignal(this.paymentService.paymentBonuses);
  protected readonly bonuses = computed(() => {
    const keys = this.details.value()?.bonuses?.map(({ pk }) => pk) ?? [];
    return this.paymentBonuses()?.filter(({ code }) => keys.includes(Number(code)));
  });

  protected readonly submission = paymentSubmission(this.form, this.visible, () => `deposit ${this.id()}`);
  private readonly reached = signal<Stage>({ name: 'fields' });
  /** One of another method must not bring back what the player has put aside. */
  private readonly blikPayment = computed(() => this.blikPayments.ofMethod(this.id()));
  protected readonly stage = computed((): Stage =>
    this.submission.isSending() ? { name: 'sending' } : this.reached(),
  );
  protected readonly texts = { unknown: UNKNOWN_OUTCOME, confirm: CONFIRM_ON_PHONE, paid: PAID };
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
    application: { title: 'Wybierz swoją aplikację' },
  };
  protected readonly chosen = signal<Partial<Record<string, Choice | null>>>({});

  /** What the server says about the form and its typed fields; the others show their messages themselves. */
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
    showInView(() => this.visible() && !!this.details.value());
    effect(() => {
      // Also one that was left under way with an earlier form.
      const payment = this.blikPayment();
      if (payment) untracked(() => this.showBlik(payment));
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
    // It opens with an answer, some time after the tap: the next one may be meant for a method below.
    this.tapShield.guard();
    this.visible.set(true);
  }

  close(): void {
    this.visible.set(false);
  }

  /** Back to the fields, with the values entered before. */
  cancelConfirmation(): void {
    // One that is on its way can't be taken back: the fields would invite to a second one.
    if (['sending', 'redirect'].includes(this.stage().name)) return;
    if (this.stage().name === 'provider') return this.leaveProvider({ isPaid: false });
    this.reached.set({ name: 'fields' });
  }

  /** Nothing tells whether the amount has been paid by then: the form must not offer it again. */
  protected leaveProvider({ isPaid }: { isPaid: boolean }): void {
    this.form.get('amount')?.setValue('');
    this.reached.set({ name: isPaid ? 'paid' : 'fields' });
  }

  protected isHidden({ name, hidden, hide_when_select }: PaymentField): boolean {
    if (name === 'amount' && this.chosenOutside()) return true;
    const isAsked = name === 'application' && this.blikApplications().length > 0;
    const card = this.chosen()['credit_card'];
    // The server may list the new card among the saved ones.
    const isSaved = !!card && card.display_name !== CARD_CHOOSER.extra.shown;
    return (!!hidden && !isAsked) || (!!hide_when_select && isSaved);
  }

  protected isAlerted(name: string): boolean {
    this.formChange();
    return this.form.hasError(SERVER_SIDE) || !!this.form.get([name])?.hasError(SERVER_SIDE);
  }

  protected isAmount(amount: number): boolean {
    this.formChange();
    return this.form.get('amount')?.value === String(amount);
  }

  protected setAmountValue(amount: string): void {
    this.controlOf('amount').setValue(amount);
  }

  /** A tap into the field starts a new amount; one inside it only moves the cursor. */
  protected clearInput({ target }: Event): void {
    if (target !== document.activeElement) this.setAmountValue('');
  }

  protected choose(field: string, choice: Choice | null): void {
    this.chosen.update((choices) => ({ ...choices, [field]: choice }));
    if (choice) this.controlOf(field).setValue(choice.value);
    else this.form.removeControl(field);
  }

  protected async confirmDeposit(): Promise<void> {
    const details = this.details.value();
    if (this.stage().name !== 'fields' || !details) return;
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

  private goOn({ message, payment_link: link, run_action: action, options }: PaymentSubmitResponse): void {
    if (link) this.redirect(link);
    else if (action === PaymentAction.BlikMessage && options?.reference_no)
      this.blikPayments.follow(this.id(), options.reference_no);
    else if (action === PaymentAction.BlikApplications && options?.applications?.length) {
      const isReminder = this.blikApplications().length > 0;
      this.blikApplications.set(options.applications);
      if (isReminder) this.form.setErrors({ [SERVER_SIDE]: 'Wybierz swoją aplikację' });
    } else if (action === PaymentAction.Provider) this.reached.set({ name: 'provider', page: options!.iframe_src! });
    else this.reached.set({ name: 'accepted', message });
  }

  /** Goes on when the page is left: the payment exists already. */
  private redirect(link: string): void {
    this.reached.set({ name: 'redirect' });
    timer(REDIRECT_DELAY)
      .pipe(this.session.forThisPlayer())
      .subscribe(() => {
        if (!this.destroyRef.destroyed) {
          this.form.get('amount')?.setValue('');
          this.depositMethodVisibility.emit(this.id());
          this.reached.set({ name: 'fields' });
        }
        this.paymentService.redirectUrl(link);
      });
  }

  private showBlik(payment: BlikPayment): void {
    this.reached.set({ name: 'blik', payment });
    payment.tell = (end) => this.endBlik(payment, end);
  }

  private endBlik(payment: BlikPayment, end: BlikEnd): boolean {
    const stage = this.reached();
    // The player has gone on to another payment.
    if (stage.name !== 'blik' || stage.payment !== payment) return false;
    this.reached.set({ name: end.isPaid ? 'paid' : 'fields' });
    const isSeen = this.visible() && !this.destroyRef.destroyed;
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

  /** The block changes its height with each step, and may leave the screen by that. */
  private bringIntoView(): void {
    if (!this.visible()) return;
    const mark = this.element.querySelector('.is-alerted');
    if (mark) mark.scrollIntoView({ block: 'center' });
    else scrollToMethod(this.element);
  }

  private controlOf(name: string): FormControl<Value> {
    if (!this.form.contains(name)) this.form.addControl(name, new FormControl<Value>(''));
    return this.form.controls[name]!;
  }

  private addControls({ fields }: PaymentMethodDetails): void {
    for (const { name, type } of fields) {
      // Sent only once something has been chosen.
      if (name === 'credit_card' || name === 'application') continue;
      const control = this.controlOf(name);
      if (type === 'checkbox') control.setValidators(Validators.requiredTrue);
    }
  }
}

const isTyped = ({ type }: PaymentField): boolean => type !== 'checkbox' && type !== 'select';
