import { Component, DestroyRef, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { MatCheckbox } from '@angular/material/checkbox';
import { type Observable, map, noop, of } from 'rxjs';
import { withPoint } from '../../../core/money/money';
import { requireFields } from '../../../core/requests/require-fields';
import { MyLimitPeriod, type ParallelLimitsResponse } from '../../../records/limits.model';
import { MyLimit } from '../../../records/my-limit.model';
import { type ExtraStatements, StatementCode } from '../../../records/payments.model';
import { AuthorizationService } from '../../../session/authorization.service';
import { CompulsoryDialogs } from '../../../session/compulsory-dialogs.service';
import { becoming } from '../../../session/look-ups';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { ResponsibleGamingToolsService } from '../../responsible-gaming-tools/responsible-gaming-tools.service';
import { PaymentService } from '../payment.service';
import { statementDialog } from './statement-dialog';

const DEFAULT_AMOUNT_LIMIT = '10000';
const LIMITS_SAVED = 'Limity zostały zapisane.';

/**
 * The field of a daily limit that the player sets himself. It stays empty until the limits in force are known: with a
 * default in it, the player could raise a limit by mistake.
 */
const limit = () => new FormControl('', { nonNullable: true, validators: Validators.required });

/** Before a first deposit, asks the player to set limits for his own play and to agree to the deposit. */
@Component({
  selector: 'deposit-limits-modal',
  imports: [MatCheckbox, ModalComponent, ReactiveFormsModule],
  templateUrl: './deposit-limits-modal.component.html',
  styleUrl: './statement-modal.css',
})
export class DepositLimitsModalComponent {
  private readonly paymentService = inject(PaymentService);
  private readonly authorizationService = inject(AuthorizationService);
  private readonly compulsoryDialogs = inject(CompulsoryDialogs);
  private readonly limitsService = inject(ResponsibleGamingToolsService);
  private readonly destroyRef = inject(DestroyRef);
  private readonly modal = viewChild.required(ModalComponent);
  private hasParallelLimits = false;
  protected readonly dialog = statementDialog(StatementCode.FirstLimits, this.modal);

  protected readonly depositLimitsForm = new FormGroup({
    deposit_limit: limit(),
    wager_limit: limit(),
    lost_limit: limit(),
    terms: new FormControl(false, { nonNullable: true, validators: Validators.requiredTrue }),
  });
  private readonly formChange = toSignal(this.depositLimitsForm.events);
  protected readonly fields = [
    { name: 'deposit_limit', label: 'Limit Wpłat' },
    { name: 'wager_limit', label: 'Limit Obrotu' },
    { name: 'lost_limit', label: 'Limit przegranych' },
  ] as const;
  protected readonly isSubmitted = signal(false);

  /**
   * Asks for the player's first limits if the server wants them. Emits false when he closes the dialog, otherwise true.
   */
  checkDepositLimits({ accept_extra_terms }: ExtraStatements): Observable<boolean> {
    if (accept_extra_terms !== StatementCode.FirstLimits) return of(true);
    this.authorizationService
      .getMyLimits()
      .pipe(requireFields('has_parallel_limits'), takeUntilDestroyed(this.destroyRef))
      // If the limits in force can't be read, the form stays as it is, with empty fields.
      .subscribe({ next: (answer) => this.begin(answer), error: noop });
    return this.dialog.ask();
  }

  private begin(answer: ParallelLimitsResponse): void {
    this.hasParallelLimits = answer.has_parallel_limits;
    const { controls } = this.depositLimitsForm;
    for (const type of ['deposit', 'wager', 'lost'] as const) {
      const control = controls[`${type}_limit`];
      if (control.pristine) control.setValue(dailyLimit(answer, type));
    }
  }

  protected isMissing(name: keyof typeof this.depositLimitsForm.controls): boolean {
    this.formChange();
    const control = this.depositLimitsForm.controls[name];
    return control.invalid && (this.isSubmitted() || (name !== 'terms' && control.dirty));
  }

  protected onSubmit(): void {
    this.isSubmitted.set(true);
    if (this.depositLimitsForm.invalid) return;
    void this.dialog.save(this.authorizationService.acceptDepositSetLimitsTerms(), {
      command: this.paymentService.setDepositLimits(this.limits()),
      rules: {
        ...becoming(() => this.areLimitsSaved()),
        onResult: ({ state }) => {
          if (state === 'done') this.compulsoryDialogs.settle('responsible-gaming-set-limits');
        },
        notice: (result) => (result.state === 'done' ? LIMITS_SAVED : result.message),
      },
    });
  }

  private areLimitsSaved(): Observable<boolean> {
    const wanted = Object.entries(this.wanted());
    return this.limitsService.getActiveAndFutureLimits().pipe(
      map(({ active, future }) => {
        const spans = [...active, ...future];
        return wanted.every(([type, limit]) =>
          spans.some((span) => span.type === type && span.limit === Number(limit)),
        );
      }),
    );
  }

  private wanted() {
    const { deposit_limit, wager_limit, lost_limit } = this.depositLimitsForm.getRawValue();
    return { deposit: withPoint(deposit_limit), wager: withPoint(wager_limit), lost: withPoint(lost_limit) };
  }

  private limits(): object {
    const { deposit, wager, lost } = this.wanted();
    const consent = { terms: this.depositLimitsForm.value.terms ? 'on' : 'off' };
    if (this.hasParallelLimits) return { deposit_D: deposit, wager_D: wager, lost_D: lost, ...consent };
    return {
      ...{ deposit_limit: deposit, deposit_limit_period: 'D' },
      ...{ wager_limit: wager, wager_limit_period: 'D' },
      ...{ lost_limit: lost, lost_limit_period: 'D' },
      ...consent,
    };
  }
}

/**
 * The daily limit in force, or the default if there is none. Empty if the limit in force is for a week or a month: this
 * form would allow the same amount each day.
 */
function dailyLimit(answer: ParallelLimitsResponse, type: string): string {
  const { DAY } = MyLimitPeriod;
  const limits = answer.has_parallel_limits
    ? (answer.limits ?? []).filter(({ period }) => period === DAY).map((one) => ({ ...one, limit: one.value }))
    : MyLimit.listOf(answer);
  const own = limits.find((one) => one.type === type && Number(one.limit) > 0);
  if (!own) return DEFAULT_AMOUNT_LIMIT;
  return own.period === DAY ? String(own.limit) : '';
}
