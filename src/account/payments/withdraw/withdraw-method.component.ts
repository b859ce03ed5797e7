import { Component, DestroyRef, computed, inject, input, signal } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { FormControl, FormRecord, ReactiveFormsModule } from '@angular/forms';
import { MatCheckbox } from '@angular/material/checkbox';
import { Router, RouterLink } from '@angular/router';
import { filter, take, tap, timer } from 'rxjs';
import { config } from '../../../environments/config';
import { SnackbarService } from '../../../core/messages/snackbar.service';
import { TapShieldService } from '../../../core/page/tap-shield.service';
import { type Outcome, outcome } from '../../../core/requests/command';
import { reading } from '../../../core/requests/loaded';
import type {
  PaymentField,
  PaymentFieldChoice,
  PaymentMethodDetails,
  PaymentSubmitResponse,
} from '../../../records/payments.model';
import { AuthorizationService } from '../../../session/authorization.service';
import { PlayerSession } from '../../../session/player-session';
import { FieldMessageComponent } from '../../../ui/forms/field-message.component';
import { OPERATION_FAILED, SERVER_SIDE, showServerMessages } from '../../../ui/forms/server-messages';
import { LoadingStateComponent } from '../../../ui/views/loading-state.component';
import { withdrawalBody } from '../payment-body';
import { PaymentChoiceComponent } from '../payment-choice.component';
import { REDIRECT_DELAY, UNKNOWN_OUTCOME, failureText, isPaymentAnswer } from '../payment-outcome';
import { PaymentService } from '../payment.service';
import { showInView } from '../show-in-view';

const CHOICES = ['country', 'credit_card', 'used_account'];

/** The form of one way to be paid out, as the payment service describes it. */
@Component({
  selector: 'withdraw-method',
  imports: [
    FieldMessageComponent,
    LoadingStateComponent,
    MatCheckbox,
    PaymentChoiceComponent,
    ReactiveFormsModule,
    RouterLink,
  ],
  templateUrl: './withdraw-method.component.html',
  styleUrl: '../payment-form.css',
})
export class WithdrawMethodComponent {
  readonly id = input.required<number>();
  readonly visible = signal(false);

  private readonly paymentService = inject(PaymentService);
  private readonly authorizationService = inject(AuthorizationService);
  private readonly snackbarService = inject(SnackbarService);
  private readonly tapShield = inject(TapShieldService);
  private readonly router = inject(Router);
  private readonly session = inject(PlayerSession);
  private readonly destroyRef = inject(DestroyRef);

  protected readonly form = new FormRecord<FormControl<string | boolean>>({
    amount: new FormControl('', { nonNullable: true }),
  });
  private readonly formChange = toSignal(this.form.events);
  protected readonly details = reading({
    wish: toObservable(this.visible).pipe(filter(Boolean), take(1)),
    read: () =>
      this.paymentService.getWithdrawMethodDetails(this.id()).pipe(tap((details) => this.addControls(details))),
  });
  private readonly userCountry = toSignal(this.authorizationService.getUserCountry());
  private readonly pickedCountry = signal<PaymentFieldChoice | undefined>(undefined);
  protected readonly country = computed(() => {
    const choices = this.details.value()?.fields.find(({ name }) => name === 'country')?.choices;
    return this.pickedCountry() ?? choices?.find(({ value }) => String(value) === this.userCountry());
  });
  /** Undefined until the player chooses, null for a new one. */
  protected readonly creditCard = signal<PaymentFieldChoice | null | undefined>(undefined);
  protected readonly account = signal<PaymentFieldChoice | null | undefined>(undefined);

  /** A withdrawal is on its way; whoever logs in meanwhile has nothing to do with it. */
  protected readonly isSending = this.session.state(false);
  protected readonly isUnknown = signal(false);
  protected readonly unknownOutcome = UNKNOWN_OUTCOME;
  protected readonly formMessage = computed(() => {
    this.formChange();
    return this.form.getError(SERVER_SIDE) as string | null;
  });

  constructor() {
    showInView(() => this.visible() && !!this.details.value());
  }

  toggleWithdrawalFormVisiblity(): boolean {
    this.visible.update((isVisible) => !isVisible);
    this.tapShield.raise();
    if (!this.visible()) this.emptyFields();
    return this.visible();
  }

  protected isHidden({ hide_when_select }: PaymentField): boolean {
    return !!hide_when_select && !!(this.creditCard() || this.account());
  }

  protected isAlerted(name: string): boolean {
    this.formChange();
    return !!this.form.get([name])?.hasError(SERVER_SIDE);
  }

  protected selectCountry(choice?: PaymentFieldChoice): void {
    this.pickedCountry.set(choice);
  }

  protected confirmWithdrawForMobile(): void {
    if (this.isSending()) return;
    this.isSending.set(true);
    this.isUnknown.set(false);
    // The words of an earlier answer say nothing of this withdrawal.
    showServerMessages(this.form, undefined);
    this.form.setErrors(null);
    const country = this.isCountrySent() ? this.country()?.value : undefined;
    const body = withdrawalBody(this.form.getRawValue(), this.id(), {
      country: country === undefined ? undefined : String(country),
      creditCard: this.creditCard()?.value,
      account: this.account()?.value,
    });
    this.paymentService
      .postWithdrawMethod(this.id(), body)
      .pipe(outcome({ isDone: isPaymentAnswer }))
      .subscribe((result) => {
        if (this.isSending()) this.follow(result);
      });
  }

  private follow(result: Outcome<PaymentSubmitResponse>): void {
    this.isSending.set(false);
    this.tapShield.raise();
    if (result.state === 'done') {
      this.authorizationService.intervalBalanceRequest();
      void this.router.navigateByUrl(`/${config.locale}/platnosci/oczekujace-wyplaty`);
      const { payment_link: link } = result.answer;
      // Opens wherever the player is by then: the withdrawal exists already.
      if (link)
        timer(REDIRECT_DELAY)
          .pipe(this.session.forThisPlayer())
          .subscribe(() => this.paymentService.redirectUrl(link));
      return;
    }
    if (this.destroyRef.destroyed || !this.visible()) this.snackbarService.show({ content: failureText(result) });
    if (result.state === 'unknown') this.isUnknown.set(true);
    else this.showRefusal(result.refusal);
  }

  private showRefusal(refusal: object): void {
    const { rest } = showServerMessages(this.form, refusal);
    const isAnswered = Object.values(this.form.controls).some((control) => control.hasError(SERVER_SIDE));
    const text = rest ?? (isAnswered ? undefined : OPERATION_FAILED);
    if (text) this.form.setErrors({ [SERVER_SIDE]: text });
  }

  /** The server knows which countries it wants to be told. */
  private isCountrySent(): boolean {
    const own = this.country()?.visible_fields;
    const usual = this.details.value()?.default_visible_withdrawal_fields;
    return own ? own.includes('country') : !usual?.length || usual.includes('country');
  }

  private addControls({ fields }: PaymentMethodDetails): void {
    for (const { name } of fields)
      if (!CHOICES.includes(name)) this.form.addControl(name, new FormControl('', { nonNullable: true }));
  }

  /** The amount stays for the next opening. */
  private emptyFields(): void {
    const { amount = '' } = this.form.getRawValue();
    this.form.reset({ amount });
  }
}
