import { Component, DestroyRef, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { type Observable, finalize, forkJoin, map, switchMap } from 'rxjs';
import { SnackContentEnum, SnackbarService } from '../../../core/messages/snackbar.service';
import { AuthorizationService } from '../../../session/authorization.service';
import { PlayerSession } from '../../../session/player-session';
import { serverMessage } from '../../../ui/forms/server-messages';
import { PaymentMethodComponent } from '../payment-method.component';
import { DepositLimitsModalComponent } from './deposit-limits-modal.component';
import { DepositMethodComponent } from './deposit-method.component';
import { depositOffer } from './deposit-offer';
import { DepositOfferComponent } from './deposit-offer.component';
import { IncomeSourceModalComponent } from './income-source-modal.component';

@Component({
  selector: 'deposit-page',
  imports: [
    DepositLimitsModalComponent,
    DepositMethodComponent,
    DepositOfferComponent,
    IncomeSourceModalComponent,
    PaymentMethodComponent,
  ],
  templateUrl: './deposit-page.component.html',
  styleUrls: ['../payment-methods.css', './deposit-page.css'],
})
export class DepositPageComponent {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly session = inject(PlayerSession);
  private readonly snackbarService = inject(SnackbarService);
  private readonly destroyRef = inject(DestroyRef);

  private readonly incomeSourceModal = viewChild.required(IncomeSourceModalComponent);
  private readonly depositLimitsModal = viewChild.required(DepositLimitsModalComponent);

  protected readonly offer = depositOffer();
  /**
   * Id of the deposit method that was tapped. Its form opens when the player has made the declaration that the server
   * requires, such as where his money comes from.
   */
  protected readonly asking = signal<number | undefined>(undefined);

  protected toggleVisibilityDepositMethod(id: number, form: DepositMethodComponent): void {
    if (this.asking() !== undefined) return;
    this.asking.set(id);
    this.statementsAreMade()
      .pipe(
        this.session.forThisPlayer(),
        takeUntilDestroyed(this.destroyRef),
        finalize(() => this.asking.set(undefined)),
      )
      .subscribe({
        next: (areMade) => {
          if (areMade) form.toggleVisibility();
        },
        error: (error) =>
          this.snackbarService.show({ content: serverMessage(error) ?? SnackContentEnum.CONNECTION_PROBLEM }),
      });
  }

  /**
   * Opens the dialog for the declaration that the server requires, if any. Emits false if the player closes it,
   * otherwise true.
   */
  private statementsAreMade(): Observable<boolean> {
    return this.authorizationService.getExtraTerms().pipe(
      switchMap((statements) =>
        forkJoin([
          this.incomeSourceModal().checkIncomeSource(statements),
          this.depositLimitsModal().checkDepositLimits(statements),
        ]),
      ),
      map((answers) => answers.every(Boolean)),
    );
  }
}
