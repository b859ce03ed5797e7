/*
 * Wraps the markets of one group in a tab panel whose id and label are built from the group's id,
 * the same way the tab strip builds its ids, so that each tab and its panel point at each other.
 */
import { Component, input } from '@angular/core';
import type { Market, MarketGroupRef } from '../../records/market.model';
import type { Match } from '../../records/match.model';
import { MarketsListComponent } from './markets-list.component';

/** Content of one tab of a match page: the markets of one group. */
@Component({
  selector: 'markets-group',
  imports: [MarketsListComponent],
  host: {
    class: 'sb-entry',
    role: 'tabpanel',
    '[id]': `'markets-' + group().id`,
    '[attr.aria-labelledby]': `'markets-tab-' + group().id`,
  },
  template: `<markets-list [markets]="markets()" [match]="match()" />`,
})
export class MarketsGroupComponent {
  readonly group = input.required<MarketGroupRef>();
  readonly markets = input.required<readonly Market[]>();
  readonly match = input.required<Match>();
}
