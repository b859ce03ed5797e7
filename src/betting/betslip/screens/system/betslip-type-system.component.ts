import { Component, inject } from '@angular/core';
import { BetsService } from '../../services/bets/bets.service';
import { BetslipBetComponent } from '../rows/betslip-bet.component';
import { BetslipBetBankersComponent } from './betslip-bet-bankers.component';
import { BetslipSummarySystemComponent } from './betslip-summary-system.component';
import { BetslipSystemsComponent } from './betslip-systems.component';
import { BetslipTypeSystemNavComponent } from './betslip-type-system-nav.component';
import { SystemsTab, SystemsTabService } from './systems-tab.service';

/** The betslip as a system: its k-of-n options, its events and its bankers, with one summary below. */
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
    <!-- Panes are hidden, not removed: what is open in a row stays open. -->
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
  // This component must not have a box of its own: the summary inside it sticks to the bottom of the panel's column.
  styles: ':host { display: contents }',
})
export class BetslipTypeSystemComponent {
  protected readonly SystemsTab = SystemsTab;
  protected readonly tabs = inject(SystemsTabService);
  protected readonly betsService = inject(BetsService);
}
