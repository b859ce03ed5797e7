import { Component, inject, signal, viewChild } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { MatCheckbox } from '@angular/material/checkbox';
import { type Observable, Subject, catchError, finalize, of, switchMap, take } from 'rxjs';
import { type ExtraStatements, StatementCode } from '../../../records/payments.model';
import { AuthorizationService } from '../../../session/authorization.service';
import { PlayerSession } from '../../../session/player-session';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { OPERATION_FAILED, serverMessage } from '../../../ui/forms/server-messages';
import { ResponsibleGamingToolsService } from '../../responsible-gaming-tools/responsible-gaming-tools.service';
import { PaymentService } from '../payment.service';

const DEFAULT_AMOUNT_LIMIT = 10_000;

const limit = () => new FormControl<number | null>(DEFAULT_AMOUNT_LIMIT, Validators.required);

/** First limits and the consent that go before a first deposit. */
@Component({
  selector: 'deposit-limits-modal',
  imports: [MatCheckbox, ModalComponent, ReactiveFormsModule],
  templateUrl: './deposit-limits-modal.component.html',
  styleUrl: './statement-modal.css',
})
export class DepositLimitsModalComponent {
  private readonly paymentService = inject(PaymentService);
  private readonly authorizationService = inject(AuthorizationService);
  private readonly responsibleGamingToolsService = inject(ResponsibleGamingToolsService);
  private readonly session = inject(PlayerSession);
  private readonly modal = viewChild.required(ModalComponent);
  private readonly depositLimitsStatus$ = new Subject<boolean>();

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
  protected readonly depositLimitsFormError = signal('');
  protected readonly isSaving = signal(false);

  /** Gives true when there is nothing to state or it has been stated, false when the player closes the dialog. */
  checkDepositLimits({ accept_extra_terms }: ExtraStatements): Observable<boolean> {
    if (accept_extra_terms !== StatementCode.FirstLimits) return of(true);
    this.modal().show();
    return this.depositLimitsStatus$.pipe(take(1));
  }

  protected isMissing(name: keyof typeof this.depositLimitsForm.controls): boolean {
    this.formChange();
    const control = this.depositLimitsForm.controls[name];
    return control.invalid && (this.isSubmitted() || (name !== 'terms' && control.dirty));
  }

  protected onClose(): void {
    this.depositLimitsStatus$.next(false);
  }

  protected onSubmit(): void {
    this.isSubmitted.set(true);
    if (this.depositLimitsForm.invalid || this.isSaving()) return;
    this.depositLimitsFormError.set('');
    this.isSaving.set(true);
    this.responsibleGamingToolsService
      .getParallelLimits()
      .pipe(
        catchError(() => of(false)),
        switchMap((hasParallelLimits) => this.paymentService.setDepositLimits(this.limits(hasParallelLimits))),
        switchMap(() => this.authorizationService.acceptDepositSetLimitsTerms()),
        // The second step must not be taken in the name of whoever comes next.
        this.session.forThisPlayer(),
        finalize(() => this.isSaving.set(false)),
      )
      .subscribe({
        next: (isAccepted) => {
          if (!isAccepted) return this.depositLimitsFormError.set(OPERATION_FAILED);
          this.modal().hide();
          this.depositLimitsStatus$.next(true);
        },
        error: (error: unknown) => this.depositLimitsFormError.set(serverMessage(error) ?? OPERATION_FAILED),
      });
  }

  private limits(areParallel: boolean): object {
    const { deposit_limit, wager_limit, lost_limit, terms } = this.depositLimitsForm.getRawValue();
    const consent = { terms: terms ? 'on' : 'off' };
    if (areParallel) return { deposit_D: deposit_limit, wager_D: wager_limit, lost_D: lost_limit, ...consent };
    return {
      ...{ deposit_limit, deposit_limit_period: 'D' },
      ...{ wager_limit, wager_limit_period: 'D' },
      ...{ lost_limit, lost_limit_period: 'D' },
      ...consent,
    };
  }
}
