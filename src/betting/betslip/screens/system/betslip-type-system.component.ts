import { Component, inject } from '@angular/core';
import { BetsService } from '../../services/bets/bets.service';
import { BetslipBetComponent } from '../rows/betslip-bet.component';
import { BetslipBetBankersComponent } from './betslip-bet-bankers.component';
import { BetslipSummarySystemComponent } from './betslip-summary-system.component';
import { BetslipSystemsComponent } from './betslip-systems.component';
import { BetslipTypeSystemNavComponent } from './betslip-type-system-nav.component';
import { SystemsTab, SystemsTabService } from './systems-tab.service';

/** The betslip as a system, with tabs for its options, events and bankers. */
@Component({
  selector: 'betslip-type-system',
  imports: [
    BetslipBetBankersComponent,
    BetslipBetComponent,
    BetslipSummarySystemComponent,
    BetslipSystemsComponent,
    BetslipTypeSystemNavComponent,
  ],
  template: `
    <betslip-type-system-nav />
    <!-- Inactive tabs are hidden instead of removed, so that expanded rows stay expanded. -->
    <betslip-systems [hidden]="tabs.activeSystemsTab() !== SystemsTab.Systems" />
    <div class="sb-betslip-bets" [hidden]="tabs.activeSystemsTab() !== SystemsTab.Events">
      @for (bet of betsService.bets(); track bet.selection.id) {
        <betslip-bet-events [bet]="bet" />
      }
    </div>
    <div class="sb-betslip-bets" [hidden]="tabs.activeSystemsTab() !== SystemsTab.Bankers">
      @for (bet of betsService.bets(); track bet.selection.id) {
        <betslip-bet-bankers [bet]="bet" />
      }
    </div>
    <betslip-summary-system />
  `,
  // A box around the summary would keep it from sticking to the bottom of the panel.
  styles: ':host { display: contents }',
})
export class BetslipTypeSystemComponent {
  protected readonly SystemsTab = SystemsTab;
  protected readonly tabs = inject(SystemsTabService);
  protected readonly betsService = inject(BetsService);
}
