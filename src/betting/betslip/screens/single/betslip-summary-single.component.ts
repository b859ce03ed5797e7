import { Component, computed, inject } from '@angular/core';
import { BetslipErrorsListComponent } from '../../errors/betslip-errors-list.component';
import { StakePipe } from '../../../../ui/pipes/stake.pipe';
import { BetsService } from '../../services/bets/bets.service';
import { BetslipSettingsService } from '../../services/money/betslip-settings.service';
import { TypeSingleService } from '../../services/types/type-single.service';
import { BetslipMobileOptionsComponent } from '../options/betslip-mobile-options.component';
import { BetslipActionsTypesButtonsComponent } from '../placing/betslip-actions-types-buttons.component';
import { CommonStakesComponent } from '../stakes/common-stakes.component';
import { SummaryDirective } from '../stakes/summary.directive';
import { VirtualKeyboardInputComponent } from '../stakes/virtual-keyboard-input.component';

@Component({
  selector: 'betslip-summary-single',
  imports: [
    BetslipActionsTypesButtonsComponent,
    BetslipErrorsListComponent,
    BetslipMobileOptionsComponent,
    CommonStakesComponent,
    StakePipe,
    SummaryDirective,
    VirtualKeyboardInputComponent,
  ],
  templateUrl: './betslip-summary-single.component.html',
  styleUrl: '../stakes/summary.css',
})
export class BetslipSummarySingleComponent {
  protected readonly single = inject(TypeSingleService);
  protected readonly betsService = inject(BetsService);
  protected readonly settingsService = inject(BetslipSettingsService);
  protected readonly currency = computed(() => this.settingsService.getCurrency() ?? '');
  protected readonly hasSeveralValidBets = computed(() => this.betsService.getNumberOfValidBets() > 1);
}
