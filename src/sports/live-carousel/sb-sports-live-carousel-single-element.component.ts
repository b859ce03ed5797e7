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

/** A live match on a card: score, clock and the odds of one market, the first that needs no line such as "over 2.5". */
@Component({
  selector: '.sb-sports-live-carousel-single-element',
  imports: [ScorePipe, SelectionComponent, TapOnceDirective],
  host: { class: 'qv-card', '[class]': 'sport()?.label' },
  templateUrl: './sb-sports-live-carousel-single-element.component.html',
  styles: `
    /* Long names are cut after two lines: every card is as high as the next. */
    .qv-card-score > span {
      display: -webkit-box;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 2;
      overflow: hidden;
    }
    .is-closed {
      visibility: hidden;
    }
    /* The browser puts the "…" of a cut line beyond the edge of a name at the card's right: the padding makes room
       for it. */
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
  /** The odds don't wait for their columns' titles, which come later. */
  private readonly types = signal<PrimaryMarketTypesService['types'] | undefined>(undefined);

  readonly match = input.required<Match>();
  protected readonly eParticipant = EParticipant;

  /** The market on the card stays the same one as long as the match has it. Its buttons show new odds by themselves. */
  protected readonly market = linkedSignal<Market[], Market | undefined>({
    source: () => followRecord(this.match()).primaryMarkets ?? [],
    computation: (markets, before) =>
      markets.find(({ id }) => id === before?.value?.id) ?? markets.find(({ line }) => !line),
  });
  /** A market that is closed for a moment keeps its place on the card. */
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
