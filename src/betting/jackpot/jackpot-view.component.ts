/*
 * Shows the start page of the jackpot game: an introduction and then one section for each day on
 * which jackpots start. The jackpots are loaded once, when the component is created, and
 * `getJackpotDays` groups and sorts them before they reach the template.
 */
import { Component, inject, signal } from '@angular/core';
import { JackpotDayComponent } from './jackpot-day.component';
import { getJackpotDays } from './jackpot-rules';
import type { JackpotDay } from './jackpot.model';
import { JackpotService } from './jackpot.service';

/**
 * Days are tracked as objects, which works because the list is set once and its objects aren't
 * replaced afterwards.
 */
@Component({
  selector: 'jackpot-view',
  imports: [JackpotDayComponent],
  template: `
    <header class="qv-night">
      <h1>Wybierz zakład poniżej</h1>
      <p>Wybierz wynik. Wybierz stawkę. Postaw zakład i wygrywaj.</p>
    </header>
    @for (day of days(); track day) {
      <jackpot-day [jackpotDay]="day" />
    }
    <p class="hint">
      <img class="qv-ico" src="img/icons/swipe.svg" alt="" />
      <span class="qv-cap" lang="en">swipe your finger to see all bets</span>
    </p>
  `,
  styles: `
    header {
      padding: var(--qv-5) var(--qv-4);
      margin-bottom: var(--qv-2);
    }
    h1 {
      font-size: var(--qv-text-2xl);
      font-weight: 720;
      font-stretch: var(--qv-wide);
      line-height: var(--qv-lh-tight);
    }
    header p {
      margin-top: var(--qv-2);
      color: var(--qv-on-night-2);
    }
    .hint {
      display: flex;
      align-items: center;
      justify-content: center;
      gap: var(--qv-2);
      padding: var(--qv-4);
      font-size: var(--qv-text-sm);
      color: var(--qv-ink-2);
    }
  `,
})
export class JackpotViewComponent {
  /**
   * Empty until the jackpots arrive. Meanwhile the page shows just its header and the hint about
   * swiping.
   */
  protected readonly days = signal<JackpotDay[]>([]);

  constructor() {
    // `void` marks that nothing waits for this promise; the result reaches the page through the
    // `days` signal.
    void inject(JackpotService)
      .getJackpots()
      .then((jackpots) => this.days.set(getJackpotDays(jackpots)));
  }
}
