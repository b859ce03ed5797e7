import { Component, DestroyRef, computed, inject, input } from '@angular/core';
import { EParticipant } from '../../../offer/odds/participant.enum';
import { RateButtonComponent } from '../../../offer/odds/rate-button.component';
import { RateButtonService } from '../../../offer/odds/rate-button.service';
import { ScorePipe } from '../../../offer/odds/score.pipe';
import { followRecord } from '../../../offer/store/record-changes';
import type { InformationBarItem } from './information-bar-item';

/** One match on the ticker, with its score and the odds that changed last. */
@Component({
  selector: 'tv-information-bar-item',
  imports: [RateButtonComponent, ScorePipe],
  template: `
    @if (score(); as score) {
      <b>{{ score | score: eParticipant.Home }} - {{ score | score: eParticipant.Away }}</b>
    }
    <i class="fs fs-{{ informationBarItem().match.sportsGroups?.[0]?.label }}"></i>
    @if (rate(); as rate) {
      <small>{{ informationBarItem().market?.name }}<br />{{ informationBarItem().selection?.name }}</small>
      <rate-button [data]="rate" />
    }
    <span
      >{{ informationBarItem().match.participants.home }} vs {{ informationBarItem().match.participants.away }}</span
    >
  `,
  styleUrl: './tv-information-bar-item.component.css',
})
export class TvInformationBarItemComponent {
  private readonly rateButtons = inject(RateButtonService);
  private readonly destroyed = inject(DestroyRef);
  readonly informationBarItem = input.required<InformationBarItem>();

  protected readonly eParticipant = EParticipant;
  protected readonly score = computed(() => followRecord(this.informationBarItem().match).stats?.score);
  /** The odds beside the match on the ticker. They follow live updates, so that nobody sees outdated odds. */
  protected readonly rate = computed(() => {
    const { match, market, selection } = this.informationBarItem();
    if (!market || !selection || !(market.name || selection.name)) return undefined;
    // After a goal, the sportsbook replaces markets and no longer updates the old odds. So the odds are shown only
    // while their market still belongs to the match.
    const { primaryMarkets } = followRecord(match);
    if (!primaryMarkets.some(({ id, isVisible }) => id === market.id && isVisible)) return undefined;
    return this.rateButtons.follow(match, market, selection, this.destroyed);
  });
}
