import { Component, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { isWebPage } from '../../core/page/web-address';
import { environment } from '../../environments/environment';
import { PickedSelections } from '../../offer/odds/picked-selections';
import type { Match } from '../../records/match.model';
import { CarouselComponent } from '../../sports/carousel/carousel.component';
import { VisualizationsComponent } from '../../sports/visualizations/visualizations.component';
import { SafeUrlPipe } from '../../ui/pipes/safe-url.pipe';
import { TvConferenceViewComponent } from '../tv/conference-view/tv-conference-view.component';
import type { CouponSummary } from './coupon-summary/coupon-summary';
import { MerchantCouponSummaryComponent } from './coupon-summary/merchant-coupon-summary.component';
import { MarketResultsBarComponent } from './results-bar/market-results-bar.component';
import { TopDisplayAction, type TopDisplayScreen } from './top-display-message';
import { TopDisplayService } from './top-display.service';

const OK = JSON.stringify({ status: 'ok' });

/** The top display of a terminal or a cashier station. The main display controls what it shows. */
@Component({
  selector: 'top-display',
  imports: [
    CarouselComponent,
    MarketResultsBarComponent,
    MerchantCouponSummaryComponent,
    SafeUrlPipe,
    TvConferenceViewComponent,
    VisualizationsComponent,
  ],
  templateUrl: './top-display.component.html',
  styleUrl: './top-display.component.css',
})
export class TopDisplayComponent {
  protected readonly topDisplay = inject(TopDisplayService);
  private readonly picked = inject(PickedSelections);

  protected readonly actions = this.topDisplay.actions;
  protected readonly selectedAction = signal<TopDisplayScreen>(this.actions.carousel);
  protected readonly match = signal<Match | undefined>(undefined);
  protected readonly iframeSrc = signal<unknown>(undefined);
  protected readonly couponData = signal<CouponSummary>({});
  protected readonly isWebPage = isWebPage;

  constructor() {
    this.displayDefault();
    this.topDisplay.message.pipe(takeUntilDestroyed()).subscribe(({ data, response }) => {
      try {
        if (this.handle(readMessage(data))) response(OK);
      } catch (error) {
        console.error('The other display has sent a message that makes no sense', error);
      }
    });
    this.topDisplay.initTopDisplay();
  }

  /** Handles a message from the main display. Returns true if a reply is expected. */
  private handle({ action, data }: Message): boolean {
    switch (action) {
      case TopDisplayAction.MATCH:
        this.showMatch(recordOf(data, 'match') as unknown as Match);
        break;
      case 'couponSummary':
        this.couponData.set(recordOf(data, 'couponData'));
        this.selectedAction.set(this.actions.couponSummary);
        break;
      case TopDisplayAction.IFRAME_SRC:
        this.iframeSrc.set(data?.['iframeSrc']);
        this.selectedAction.set(this.actions.iframeSrc);
        break;
      case TopDisplayAction.LOTTERY:
        this.selectedAction.set(this.actions.lottery);
        break;
      case TopDisplayAction.CHANGE_SELECTION:
        // The selected odds are only highlighted, because this display has no betslip.
        this.picked.ids.next(new Set(Object.keys(recordOf(data, 'selectionsIds')).map(Number)));
        return false;
      default:
        this.displayDefault();
    }
    return true;
  }

  private showMatch(match: Match): void {
    this.selectedAction.set(this.actions.visualization);
    if (match.livescoreproId || match.scoreframeId)
      this.match.update((shown) => (isSame(shown, match) ? shown : match));
  }

  private displayDefault(): void {
    const { lottery, tv2, carousel } = this.actions;
    switch (environment.terminal.topDisplayDefault) {
      case TopDisplayAction.LOTTERY:
        this.selectedAction.set(lottery);
        return;
      case TopDisplayAction.TV2:
        this.selectedAction.set(tv2);
        break;
      default:
        this.selectedAction.set(carousel);
    }
    this.match.set(undefined);
  }
}

interface Message {
  action?: unknown;
  data?: Record<string, unknown>;
}

const isRecord = (value: unknown): value is Record<string, unknown> =>
  !!value && typeof value === 'object' && !Array.isArray(value);

function readMessage(text: string): Message {
  const message: unknown = JSON.parse(text);
  if (!isRecord(message)) throw new Error('No message');
  return { action: message['action'], data: isRecord(message['data']) ? message['data'] : undefined };
}

function recordOf(data: Message['data'], name: string): Record<string, unknown> {
  const record = data?.[name];
  if (!isRecord(record)) throw new Error(`No ${name}`);
  return record;
}

/**
 * Whether the match tracker on the screen can stay. The main display sends a match again each time it has loaded the
 * match's data, and the tracker must not restart each time.
 */
const isSame = (shown: Match | undefined, match: Match): boolean =>
  shown?.id === match.id &&
  shown.isLive === match.isLive &&
  shown.livescoreproId === match.livescoreproId &&
  shown.scoreframeId === match.scoreframeId;
