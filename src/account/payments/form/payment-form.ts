import {
  DestroyRef,
  Directive,
  ElementRef,
  Injector,
  afterNextRender,
  effect,
  inject,
  input,
  signal,
} from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { FormControl, FormRecord } from '@angular/forms';
import { type Observable, filter, take, tap, timer } from 'rxjs';
import { reading } from '../../../core/requests/loaded';
import type { PaymentField, PaymentFieldChoice, PaymentMethodDetails } from '../../../records/payments.model';
import { PlayerSession } from '../../../session/player-session';
import { SERVER_SIDE, serverMessage } from '../../../ui/forms/server-messages';
import { PaymentService } from '../payment.service';
import type { PaymentBody } from './payment-body';
import { REDIRECT_DELAY } from './payment-outcome';
import { paymentOutcomeChecks } from './payment-outcome-check';
import { paymentSubmission } from './payment-submission';

type Value = PaymentBody[string];

/** The player's choice in each list of the form; null for an extra entry such as "add a new card". */
export type Choices = Partial<Record<string, PaymentFieldChoice | null>>;

/** Base class of the deposit and withdrawal forms. The payment service describes the fields of each payment method. */
@Directive()
export abstract class PaymentFormBase {
  readonly id = input.required<number>();
  readonly visible = signal(false);

  protected readonly paymentService = inject(PaymentService);
  protected readonly destroyRef = inject(DestroyRef);
  protected readonly injector = inject(Injector);
  protected readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  protected readonly session = inject(PlayerSession);

  protected readonly form = new FormRecord<FormControl<Value>>({});
  protected readonly formChange = toSignal(this.form.events);
  /** The form's fields and the minimum and maximum amounts. They are loaded when the form opens for the first time. */
  protected readonly details = reading({
    params: toObservable(this.visible).pipe(filter(Boolean), take(1)),
    read: () => this.readDetails().pipe(tap(({ fields }) => this.addControls(fields))),
    explain: serverMessage,
  });
  protected readonly picked = signal<Choices>({});

  protected abstract readonly kind: 'deposit' | 'withdrawal';
  private readonly outcomeCheckOf = paymentOutcomeChecks();
  protected readonly submission = paymentSubmission(
    this.form,
    this.visible,
    () => `${this.kind} ${this.id()}`,
    () => this.outcomeCheckOf(this.kind),
  );

  constructor() {
    // Scrolls to a form that has just opened, because the player might not notice it below the edge of the screen.
    effect(() => {
      if (this.visible() && this.details.value())
        afterNextRender(() => this.scrollToMethod(), { injector: this.injector });
    });
  }

  protected abstract readDetails(): Observable<PaymentMethodDetails>;
  protected abstract addControls(fields: readonly PaymentField[]): void;

  protected controlOf(name: string): FormControl<Value> {
    if (!this.form.contains(name)) this.form.addControl(name, new FormControl<Value>('', { nonNullable: true }));
    return this.form.controls[name]!;
  }

  protected choose(field: string, choice: PaymentFieldChoice | null): void {
    this.picked.update((choices) => ({ ...choices, [field]: choice }));
  }

  protected isAlerted(name: string): boolean {
    this.formChange();
    return !!this.form.get([name])?.hasError(SERVER_SIDE);
  }

  /** Opens the bank's page even if the player has moved on to another page, because the payment already exists. */
  protected redirect(link: string, beforeLeaving?: () => void): void {
    timer(REDIRECT_DELAY)
      .pipe(this.session.forThisPlayer())
      .subscribe(() => {
        beforeLeaving?.();
        this.paymentService.redirectUrl(link);
      });
  }

  /** Scrolls the payment method into view, together with its form. */
  protected scrollToMethod(): void {
    const method = this.element.closest('section') ?? this.element;
    method.scrollIntoView({ block: 'nearest' });
  }
}
