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
import { becoming } from '../../../session/outcome-checks';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { ResponsibleGamingToolsService } from '../../responsible-gaming-tools/responsible-gaming-tools.service';
import { PaymentService } from '../payment.service';
import { statementDialog } from './statement-dialog';

const DEFAULT_AMOUNT_LIMIT = '10000';
const LIMITS_SAVED = 'Limity zostały zapisane.';

/**
 * A field for a daily limit. It stays empty until the current limits are known, because a default value could raise a
 * limit by mistake.
 */
const limit = () => new FormControl('', { nonNullable: true, validators: Validators.required });

/** Before a player's first deposit, asks him to set limits and to confirm that he wants to make the deposit. */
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

  /** Opens the dialog if the server requires limits. Emits false if the player closes the dialog, otherwise true. */
  checkDepositLimits({ accept_extra_terms }: ExtraStatements): Observable<boolean> {
    if (accept_extra_terms !== StatementCode.FirstLimits) return of(true);
    this.authorizationService
      .getMyLimits()
      .pipe(requireFields('has_parallel_limits'), takeUntilDestroyed(this.destroyRef))
      // If the current limits can't be read, the fields stay empty.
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
          if (state === 'done') this.compulsoryDialogs.markAnswered('responsible-gaming-set-limits');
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
 * Returns the daily limit that the form suggests. If saving the form would replace a weekly or monthly limit, returns
 * an empty text, so that 1000 PLN per week can't become 1000 PLN per day by mistake.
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
