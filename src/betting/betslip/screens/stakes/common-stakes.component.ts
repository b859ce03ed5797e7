import { Component, inject, input } from '@angular/core';
import { BetsService } from '../../services/bets/bets.service';
import type { TypeSingleService } from '../../services/types/type-single.service';
import type { TypeSystemService } from '../../services/types/type-system.service';
import { ClearBetsButtonComponent } from './clear-bets-button.component';
import { VirtualKeyboardInputComponent } from './virtual-keyboard-input.component';

/**
 * Fields that set the stakes of all bets at once. The player types either one stake that applies to every bet, or a
 * total that is split between them.
 */
@Component({
  selector: 'common-stakes',
  imports: [ClearBetsButtonComponent, VirtualKeyboardInputComponent],
  template: `
    @if (betsService.getNumberOfBets() > 1) {
      <div class="qv-sum-row">
        <span>Stawka za zakład</span>
        <virtual-keyboard-input
          title="Stawka za zakład"
          placeholder="-"
          [amount]="type().stakePerBet()"
          (typed)="type().enterStakePerBet($event)"
        />
      </div>
    }
    <div class="qv-sum-row">
      <span class="with-bin">Stawka całkowita <clear-bets /></span>
      <virtual-keyboard-input
        title="Stawka całkowita"
        [amount]="type().totalStake()"
        (typed)="type().enterTotalStake($event)"
      />
    </div>
  `,
  styleUrl: './summary.css',
})
export class CommonStakesComponent {
  readonly type = input.required<TypeSingleService | TypeSystemService>();
  protected readonly betsService = inject(BetsService);
}
