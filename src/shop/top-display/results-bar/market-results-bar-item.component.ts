import { Component, input } from '@angular/core';
import { EParticipant } from '../../../offer/odds/participant.enum';
import { ScorePipe } from '../../../offer/odds/score.pipe';
import type { MarketResult } from './market-results-bar.service';

/** One settled market, with the match's score and the winning selection. */
@Component({
  selector: 'market-results-bar-item',
  imports: [ScorePipe],
  host: { class: 'tv-information-bar-item' },
  template: `
    @let shown = item();
    @if (shown.match.stats?.score; as score) {
      <b>{{ score | score: eParticipant.Home }} - {{ score | score: eParticipant.Away }}</b>
    }
    <i class="fs fs-{{ shown.match.sportsGroups?.[0]?.label }}"></i>
    @if (shown.selection && (shown.market.name || shown.selection.name)) {
      <small class="is-wide">{{ shown.market.name }}<br />{{ shown.selection.name }}</small>
    }
    <span>{{ shown.match.participants.home }} vs {{ shown.match.participants.away }}</span>
  `,
  styleUrl: '../../tv/shared/tv-information-bar-item.component.css',
})
export class MarketResultsBarItemComponent {
  readonly item = input.required<MarketResult>();
  protected readonly eParticipant = EParticipant;
}
