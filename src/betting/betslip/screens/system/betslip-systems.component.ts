import { Component, computed, inject } from '@angular/core';
import { MatCheckbox } from '@angular/material/checkbox';
import { BetsService } from '../../services/bets/bets.service';
import { BetslipSettingsService } from '../../services/money/betslip-settings.service';
import { TypeSystemService } from '../../services/types/type-system.service';
import { BetslipSelectionErrorsComponent } from '../../errors/betslip-selection-errors.component';
import { StakeWarningsService } from '../../errors/stake-warnings.service';
import { VirtualKeyboardInputComponent } from '../stakes/virtual-keyboard-input.component';

const nameOfBets = (count: number): string => (count === 1 ? 'zakład' : 'zakłady');

/** The options of a system, such as "2/3", with their stakes. */
@Component({
  selector: 'betslip-systems',
  imports: [BetslipSelectionErrorsComponent, MatCheckbox, VirtualKeyboardInputComponent],
  templateUrl: './betslip-systems.component.html',
  styleUrl: './betslip-systems.component.css',
})
export class BetslipSystemsComponent {
  protected readonly systemService = inject(TypeSystemService);
  private readonly betsService = inject(BetsService);
  private readonly settingsService = inject(BetslipSettingsService);
  private readonly stakeWarnings = inject(StakeWarningsService);

  protected readonly rows = computed(() =>
    this.systemService.systems().flatMap((system, index) => {
      const { numberOfWinBets, combinations, limit } = system;
      if (combinations.length === 0) return [];
      return {
        index,
        system,
        label: `${numberOfWinBets}/${this.betsService.getNumberOfBets()}, ${combinations.length} ${nameOfBets(combinations.length)}`,
        limit: this.settingsService.showLimit() && limit > 0 ? limit : undefined,
        warnings: this.stakeWarnings.ofSystem(system),
      };
    }),
  );
}
