import { Component, computed, inject } from '@angular/core';
import { BetslipErrorsListComponent } from '../../errors/betslip-errors-list.component';
import { StakePipe } from '../../../../ui/pipes/stake.pipe';
import { FigureComponent } from '../../../../ui/views/figure.component';
import { BetslipSettingsService } from '../../services/money/betslip-settings.service';
import { TypeSystemService } from '../../services/types/type-system.service';
import { BetslipMobileOptionsComponent } from '../options/betslip-mobile-options.component';
import { BetslipActionsTypesButtonsComponent } from '../placing/betslip-actions-types-buttons.component';
import { CommonStakesComponent } from '../stakes/common-stakes.component';
import { SummaryDirective } from '../stakes/summary.directive';

@Component({
  selector: 'betslip-summary-system',
  imports: [
    BetslipActionsTypesButtonsComponent,
    BetslipErrorsListComponent,
    BetslipMobileOptionsComponent,
    CommonStakesComponent,
    FigureComponent,
    StakePipe,
    SummaryDirective,
  ],
  templateUrl: './betslip-summary-system.component.html',
  styleUrl: '../stakes/summary.css',
})
export class BetslipSummarySystemComponent {
  protected readonly systemService = inject(TypeSystemService);
  protected readonly settingsService = inject(BetslipSettingsService);
  protected readonly currency = computed(() => this.settingsService.getCurrency() ?? '');
}
