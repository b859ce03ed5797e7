/*
 * Shows one jackpot as a card: the time left until it starts, the winnings, the number of results
 * to pick and a link to its page. The time is derived from the `jackpot` input, so a card that is
 * given another jackpot counts down to the new start.
 */
import { Component, inject, input } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { RouterLink } from '@angular/router';
import { switchMap } from 'rxjs';
import { ServerClock } from '../../core/requests/server-clock.service';
import { TapOnceDirective } from '../../ui/views/tap-once.directive';
import { readStart } from './jackpot-rules';
import type { Jackpot } from './jackpot.model';
import { shownCurrency } from './jackpot.service';
import { NO_TIME, timeLeftTo } from './time-left';

/**
 * The jackpot page passes 1_000 in this place. The text of the card shows nothing smaller than
 * hours.
 */
const MINUTE = 60_000;

/**
 * The selector is an attribute on `li`, so the card can be a direct child of a `ul`. The link
 * contains only the id, so cards that share an id open the same address.
 */
@Component({
  selector: 'li[jackpot-day-btn]',
  imports: [RouterLink, TapOnceDirective],
  template: `
    <a appTapOnce [routerLink]="['/en/jackpot', jackpot().id]">
      <span class="time">Pozostały czas: {{ timeLeft().days }} dni {{ timeLeft().hours }} godziny</span>
      <span class="win">
        <span class="qv-cap">wygrana</span>
        <b>{{ jackpot().winnings }} {{ currency() }}</b>
      </span>
      <span class="qv-btn">Wybierz {{ jackpot().marketsCount }} wyniki</span>
    </a>
  `,
  styles: `
    a {
      display: grid;
      gap: var(--qv-3);
      height: 100%;
      padding: var(--qv-3);
      border-radius: var(--qv-r-lg);
      box-shadow: inset 0 0 0 1px var(--qv-line-firm);
    }
    a:active {
      background: var(--qv-fill);
    }
    .time {
      font-size: var(--qv-text-sm);
      color: var(--qv-ink-2);
    }
    .win {
      display: grid;
      font-size: var(--qv-text-sm);
    }
    b {
      font-size: var(--qv-text-2xl);
      font-weight: 720;
      line-height: var(--qv-lh-tight);
      white-space: nowrap;
    }
  `,
})
export class JackpotDayButtonComponent {
  private readonly clock = inject(ServerClock);
  readonly jackpot = input.required<Jackpot>();
  protected readonly currency = shownCurrency();
  /**
   * `toObservable` delivers the input after it has been set, whereas reading a required input
   * directly in a field initializer would throw. Until the first value arrives, the signal holds
   * `NO_TIME`.
   */
  protected readonly timeLeft = toSignal(
    toObservable(this.jackpot).pipe(switchMap(({ dateFrom }) => timeLeftTo(readStart(dateFrom), MINUTE, this.clock))),
    { initialValue: NO_TIME },
  );
}
