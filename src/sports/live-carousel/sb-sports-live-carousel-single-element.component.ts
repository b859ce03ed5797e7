import {
  Component,
  EnvironmentInjector,
  type OnInit,
  computed,
  inject,
  input,
  linkedSignal,
  signal,
} from '@angular/core';
import { FirstOdds } from '../../core/page/first-odds.service';
import { PrimaryMarketTypesService } from '../../offer/store/primary-market-types.service';
import { followRecord } from '../../offer/store/record-changes';
import type { Market } from '../../records/market.model';
import type { Match } from '../../records/match.model';
import { clockText } from '../../offer/odds/match-time.component';
import { EParticipant } from '../../offer/odds/participant.enum';
import { ScorePipe } from '../../offer/odds/score.pipe';
import { SingleMatchViewService } from '../../offer/addresses/single-match-view.service';
import { SelectionComponent } from './selection.component';
import { TapOnceDirective } from '../../ui/views/tap-once.directive';

/**
 * Card of a live match, with its score, its clock and the odds of one market. Markets with a line, such as "over 2.5",
 * are never shown here.
 */
@Component({
  selector: '.sb-sports-live-carousel-single-element',
  imports: [ScorePipe, SelectionComponent, TapOnceDirective],
  host: { class: 'qv-card', '[class]': 'sport()?.label' },
  templateUrl: './sb-sports-live-carousel-single-element.component.html',
  styles: `
    /* Long names are truncated after two lines, so that all cards have the same height. */
    .qv-card-score > span {
      display: -webkit-box;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 2;
      overflow: hidden;
    }
    .is-closed {
      visibility: hidden;
    }
    /* In the name on the right, the browser draws the "…" slightly outside the text. The padding keeps it from being
       cut off. */
    .qv-card-score > span:last-child {
      margin-right: -0.625rem;
      padding-right: 0.875rem;
    }
  `,
})
export class SbSportsLiveCarouselSingleElementComponent implements OnInit {
  private readonly pages = inject(SingleMatchViewService);
  private readonly firstOdds = inject(FirstOdds);
  private readonly injector = inject(EnvironmentInjector);
  /** The titles above the odds. They load later, so that the odds don't have to wait for them. */
  private readonly types = signal<PrimaryMarketTypesService['types'] | undefined>(undefined);

  readonly match = input.required<Match>();
  protected readonly eParticipant = EParticipant;

  /** The market on the card. It stays there as long as the match has it. */
  protected readonly market = linkedSignal<Market[], Market | undefined>({
    source: () => followRecord(this.match()).primaryMarkets ?? [],
    computation: (markets, before) =>
      markets.find(({ id }) => id === before?.value?.id) ?? markets.find(({ line }) => !line),
  });
  /** Whether the market is closed. Its odds are then hidden, but their space stays reserved. */
  protected readonly isClosed = computed(() => {
    followRecord(this.match());
    return !this.market()?.isVisible;
  });

  protected readonly columns = computed(
    () =>
      this.types()?.()
        .get(this.market()?.primaryColumn ?? NaN)
        ?.columns.filter(Boolean) ?? [],
  );
  protected readonly sport = computed(() => this.match().sportsGroups?.[0]);
  protected readonly country = computed(() => this.match().sportsGroups?.[1]);
  /** Region and league; groups that only repeat the sport's name are left out. */
  protected readonly sportsGroups = computed(() => {
    const groups = this.match().sportsGroups ?? [];
    return groups
      .map(({ name }, i) => (name === groups[0]?.name ? '' : name + (i < groups.length - 1 ? ' | ' : '')))
      .join('');
  });
  protected readonly state = computed(
    () => {
      const { stats } = followRecord(this.match());
      return { score: stats?.score, time: clockText(stats) };
    },
    { equal: (a, b) => a.score === b.score && a.time === b.time },
  );

  ngOnInit(): void {
    void this.firstOdds
      .turnOf('services')
      .then(() => this.types.set(this.injector.get(PrimaryMarketTypesService).types));
  }

  protected openMatch(): void {
    const match = this.match();
    if (match.isLive) this.pages.openMatch(match);
  }
}
