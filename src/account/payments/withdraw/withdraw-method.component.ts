import { Component, DestroyRef, computed, inject, input, signal } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { FormControl, FormRecord, ReactiveFormsModule } from '@angular/forms';
import { MatCheckbox } from '@angular/material/checkbox';
import { Router, RouterLink } from '@angular/router';
import { filter, take, tap, timer } from 'rxjs';
import { config } from '../../../environments/config';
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
import { SERVER_SIDE } from '../../../ui/forms/server-messages';
import { LoadingStateComponent } from '../../../ui/views/loading-state.component';
import { withdrawalBody } from '../payment-body';
import { PaymentCaptionComponent } from '../payment-caption.component';
import { CARD_CHOOSER, type Chooser, PaymentChoiceComponent } from '../payment-choice.component';
import { REDIRECT_DELAY, UNKNOWN_OUTCOME } from '../payment-outcome';
import { paymentSubmission, showRefusal } from '../payment-submission';
import { PaymentService } from '../payment.service';
import { showInView } from '../show-in-view';

type Choices = Partial<Record<string, PaymentFieldChoice | null>>;

/** Fields without a control of their own. */
const CHOOSERS = {
  country: { title: 'Wybierz kraj' },
  credit_card: CARD_CHOOSER,
  used_account: {
    title: 'Wybierz konto',
    extra: { entry: 'Dodaj nowe konto', shown: 'Add a new account' },
  },
};

/** The form of one way to be paid out, as the payment service describes it. */
@Component({
  selector: 'withdraw-method',
  imports: [
    FieldMessageComponent,
    LoadingStateComponent,
    MatCheckbox,
    PaymentCaptionComponent,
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
  protected readonly choosers: Partial<Record<string, Chooser>> = CHOOSERS;
  private readonly userCountry = toSignal(this.authorizationService.getUserCountry());
  private readonly picked = signal<Choices>({});
  protected readonly chosen = computed((): Choices => {
    const countries = this.details.value()?.fields.find(({ name }) => name === 'country')?.choices;
    return { country: countries?.find(({ value }) => String(value) === this.userCountry()), ...this.picked() };
  });

  protected readonly submission = paymentSubmission(this.form, this.visible, () => `withdrawal ${this.id()}`);
  /** The next page is on its way: a second tap would take the money out once more. */
  protected readonly isAccepted = signal(false);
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
    if (!this.visible()) this.emptyFields();
    return this.visible();
  }

  protected isHidden({ hide_when_select }: PaymentField): boolean {
    return !!hide_when_select && !!(this.chosen()['credit_card'] || this.chosen()['used_account']);
  }

  protected isAlerted(name: string): boolean {
    this.formChange();
    return !!this.form.get([name])?.hasError(SERVER_SIDE);
  }

  protected choose(field: string, choice: PaymentFieldChoice | null): void {
    this.picked.update((choices) => ({ ...choices, [field]: choice }));
  }

  protected async confirmWithdrawForMobile(): Promise<void> {
    if (this.isAccepted()) return;
    const { country, credit_card: creditCard, used_account: account } = this.chosen();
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
    if (refusal) showRefusal(this.form, refusal, { hidden: this.hiddenFields() });
  }

  private hiddenFields(): string[] {
    const fields = this.details.value()?.fields ?? [];
    return fields.filter((field) => this.isHidden(field)).map(({ name }) => name);
  }

  private goOn({ payment_link: link }: PaymentSubmitResponse): void {
    this.authorizationService.intervalBalanceRequest();
    // Whoever has gone on to another page meanwhile stays there.
    if (!this.destroyRef.destroyed) {
      this.isAccepted.set(true);
      void this.router
        .navigateByUrl(`/${config.locale}/platnosci/oczekujace-wyplaty`)
        .finally(() => this.isAccepted.set(false));
    }
    // Opens wherever the player is by then: the withdrawal exists already.
    if (link)
      timer(REDIRECT_DELAY)
        .pipe(this.session.forThisPlayer())
        .subscribe(() => this.paymentService.redirectUrl(link));
  }

  /** The server knows which countries it wants to be told. */
  private isCountrySent(): boolean {
    const own = this.chosen()['country']?.visible_fields;
    const usual = this.details.value()?.default_visible_withdrawal_fields;
    return own ? own.includes('country') : !usual?.length || usual.includes('country');
  }

  private addControls({ fields }: PaymentMethodDetails): void {
    for (const { name } of fields)
      if (!(name in CHOOSERS)) this.form.addControl(name, new FormControl('', { nonNullable: true }));
  }

  /** The amount stays for the next opening. */
  private emptyFields(): void {
    const { amount = '' } = this.form.getRawValue();
    this.form.reset({ amount });
  }
}
