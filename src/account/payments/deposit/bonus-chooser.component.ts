import { Component, effect, inject, model } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormControl, ReactiveFormsModule } from '@angular/forms';
import { debounceTime, distinctUntilChanged } from 'rxjs';
import { reading } from '../../../core/requests/loaded';
import type { DepositExtras } from '../form/payment-body';
import { type OfferedBonus, PaymentService } from '../payment.service';
import { DepositBonusComponent } from './deposit-bonus.component';

const TYPING_PAUSE = 100;

/**
 * What the player has chosen for his deposit: a bonus, free spins, a promo code or none of these. Empty until he has
 * chosen.
 */
export interface BonusChoice extends DepositExtras {
  isWithout?: boolean;
  /** Ids of the deposit methods that can't be used with the chosen bonus. */
  excludedOperators?: readonly number[];
}

/** Lets the player choose a bonus before he chooses the deposit method. */
@Component({
  selector: 'bonus-chooser',
  imports: [DepositBonusComponent, ReactiveFormsModule],
  template: `
    @for (bonus of bonusData.value()?.bonuses; track bonus.bonusId) {
      <deposit-bonus
        [title]="bonus.title"
        [isActive]="choice().bonus?.bonusId === bonus.bonusId"
        (click)="selectBonus(bonus)"
      />
    }
    @for (freespin of bonusData.value()?.freespins; track freespin.bonusId) {
      <deposit-bonus
        [title]="freespin.title"
        [isActive]="choice().freespin?.bonusId === freespin.bonusId"
        (click)="selectFreespin(freespin)"
      />
    }
    <deposit-bonus [isActive]="!!choice().isWithout" (click)="selectNoBonus()" />
    <deposit-bonus
      title="Kod Promocyjny"
      [isActive]="choice().promocode !== undefined"
      (click)="selectPromocode(); field.focus()"
    />
    <input
      #field
      class="qv-input"
      aria-label="Kod Promocyjny"
      placeholder="Wpisz kod"
      autocomplete="off"
      autocapitalize="characters"
      [formControl]="promocodeInput"
    />
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--qv-2);
    }
  `,
})
export class BonusChooserComponent {
  readonly choice = model.required<BonusChoice>();

  private readonly paymentService = inject(PaymentService);
  protected readonly bonusData = reading({ read: () => this.paymentService.getBonuses() });
  protected readonly promocodeInput = new FormControl('', { nonNullable: true });

  constructor() {
    this.promocodeInput.valueChanges
      .pipe(debounceTime(TYPING_PAUSE), distinctUntilChanged(), takeUntilDestroyed())
      .subscribe((promocode) => this.choice.set({ promocode }));
    effect(() => {
      // When the player returns to an unfinished deposit, the field shows his promo code again.
      const { promocode } = this.choice();
      if (promocode && this.promocodeInput.pristine) this.promocodeInput.setValue(promocode, { emitEvent: false });
    });
  }

  protected selectBonus(bonus: OfferedBonus): void {
    this.choice.set({ bonus, excludedOperators: bonus.excluded_operators });
  }
  protected selectFreespin(freespin: OfferedBonus): void {
    this.choice.set({ freespin, excludedOperators: freespin.excluded_operators });
  }
  protected selectNoBonus(): void {
    this.choice.set({ isWithout: true });
  }

  /** Selects the option "promo code", with whatever is in its field. The field may still be empty. */
  protected selectPromocode(): void {
    this.choice.set({ promocode: this.promocodeInput.value });
  }
}
