import { Component, DestroyRef, computed, inject, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { finalize, switchMap } from 'rxjs';
import { withPoint } from '../../../core/money/money';
import { SnackContentEnum, SnackbarService } from '../../../core/messages/snackbar.service';
import type { PaymentMethod } from '../../../records/payments.model';
import { AuthorizationService } from '../../../session/authorization.service';
import { PlayerSession } from '../../../session/player-session';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { serverMessage } from '../../../ui/forms/server-messages';
import { PaymentMethodComponent } from '../payment-method.component';
import { type BonusChoice, BonusChooserComponent } from './bonus-chooser.component';
import { DepositLimitsModalComponent } from './deposit-limits-modal.component';
import { type ChosenOutside, DepositMethodComponent } from './deposit-method.component';
import { depositOffer } from './deposit-offer';
import { DepositOfferComponent } from './deposit-offer.component';

/** The deposit page of some editions, where the player chooses a bonus and an amount before the deposit method. */
@Component({
  selector: 'bonus-first-page',
  imports: [
    BonusChooserComponent,
    DepositLimitsModalComponent,
    DepositMethodComponent,
    DepositOfferComponent,
    ModalComponent,
    PaymentMethodComponent,
  ],
  templateUrl: './bonus-first-page.component.html',
  styleUrls: ['../payment-methods.css', './deposit-modal.css', './deposit-page.css'],
})
export class BonusFirstPageComponent {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly session = inject(PlayerSession);
  private readonly snackbarService = inject(SnackbarService);
  private readonly destroyRef = inject(DestroyRef);
  private readonly depositLimitsModal = viewChild.required(DepositLimitsModalComponent);
  private readonly noSelectedBonusModal = viewChild.required<ModalComponent>('noSelectedBonusModal');

  protected readonly offer = depositOffer();
  // The amount that the player has chosen. It is reset when another player logs in, so that he doesn't pay it by
  // mistake.
  protected readonly selectedAmount = this.session.state('');
  protected readonly choice = this.session.state<BonusChoice>({});
  protected readonly amountError = this.session.state('');
  /** The bonus and the amount that the player has chosen on this page. The deposit method's form sends them. */
  protected readonly chosenOutside = computed(() => ({ ...this.choice(), amount: this.selectedAmount() }));
  private chosen?: { method: PaymentMethod; form: DepositMethodComponent };
  private isAsking = false;

  protected isMethodAvailable({ id, limits }: PaymentMethod): boolean {
    const amount = Number(withPoint(this.selectedAmount()));
    const isExcluded = this.choice().excludedOperators?.includes(id);
    return !isExcluded && amount >= Number(limits.minimum) && amount <= Number(limits.maximum);
  }

  protected onChoiceChange(choice: BonusChoice): void {
    this.choice.set(choice);
    this.forgetMethod();
  }

  protected onAmountChange(amount: string): void {
    this.selectedAmount.set(amount);
    this.amountError.set('');
    if (this.chosen && !this.isMethodAvailable(this.chosen.method)) this.forgetMethod();
  }

  protected chooseDepositMethod(method: PaymentMethod, form: DepositMethodComponent): void {
    const { bonus, freespin, promocode, isWithout } = this.choice();
    if (!bonus && !freespin && !promocode && !isWithout) return this.noSelectedBonusModal().show();
    if (this.isAsking) return;
    this.isAsking = true;
    this.authorizationService
      .getExtraTerms()
      .pipe(
        switchMap((statements) => this.depositLimitsModal().checkDepositLimits(statements)),
        this.session.forThisPlayer(),
        takeUntilDestroyed(this.destroyRef),
        finalize(() => (this.isAsking = false)),
      )
      .subscribe({
        next: (isStated) => {
          if (!isStated || !this.isMethodAvailable(method)) return;
          this.forgetMethod();
          this.chosen = { method, form };
          form.cancelConfirmation();
          form.loadAndShow();
        },
        error: (error) =>
          this.snackbarService.show({ content: serverMessage(error) ?? SnackContentEnum.CONNECTION_PROBLEM }),
      });
  }

  protected resume(method: PaymentMethod, form: DepositMethodComponent, { amount, ...choice }: ChosenOutside): void {
    this.onChoiceChange(choice);
    this.onAmountChange(amount);
    this.chosen = { method, form };
  }

  private forgetMethod(): void {
    this.chosen?.form.close();
    this.chosen = undefined;
  }
}
