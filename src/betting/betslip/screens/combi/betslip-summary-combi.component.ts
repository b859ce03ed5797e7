import { Component, computed, inject } from '@angular/core';
import { BetslipErrorsListComponent } from '../../errors/betslip-errors-list.component';
import { taxTypePresentation } from '../../../../records/betslip.enums';
import { RateFormatTransformPipe } from '../../../../offer/odds/rate-format-transform.pipe';
import { StakePipe } from '../../../../ui/pipes/stake.pipe';
import { BetslipSettingsService } from '../../services/money/betslip-settings.service';
import { TypeCombiService } from '../../services/types/type-combi.service';
import { UserService } from '../../services/user.service';
import { BetslipMobileOptionsComponent } from '../options/betslip-mobile-options.component';
import { BetslipActionsTypesButtonsComponent } from '../placing/betslip-actions-types-buttons.component';
import { BetslipSelectionErrorsComponent } from '../../errors/betslip-selection-errors.component';
import { ClearBetsButtonComponent } from '../stakes/clear-bets-button.component';
import { StakeWarningsService } from '../../errors/stake-warnings.service';
import { SummaryDirective } from '../stakes/summary.directive';
import { VirtualKeyboardInputComponent } from '../stakes/virtual-keyboard-input.component';

/**
 * Shows the stake and possible winnings of a combination. With an active win multiplier, the stake is the bonus money.
 */
@Component({
  selector: 'betslip-summary-combi',
  imports: [
    BetslipActionsTypesButtonsComponent,
    BetslipErrorsListComponent,
    BetslipMobileOptionsComponent,
    BetslipSelectionErrorsComponent,
    ClearBetsButtonComponent,
    RateFormatTransformPipe,
    StakePipe,
    SummaryDirective,
    VirtualKeyboardInputComponent,
  ],
  templateUrl: './betslip-summary-combi.component.html',
  styleUrl: '../stakes/summary.css',
})
export class BetslipSummaryCombiComponent {
  protected readonly combi = inject(TypeCombiService);
  protected readonly settingsService = inject(BetslipSettingsService);
  protected readonly userService = inject(UserService);
  private readonly stakeWarnings = inject(StakeWarningsService);

  protected readonly currency = computed(() => this.settingsService.getCurrency() ?? '');
  protected readonly warnings = computed(() => this.stakeWarnings.ofCombi());
  protected readonly taxPercentage = computed(() =>
    this.settingsService.taxPresentation() === taxTypePresentation.normal
      ? this.settingsService.getTaxPercentage()
      : null,
  );
}
