import { NgComponentOutlet, registerLocaleData } from '@angular/common';
import pl from '@angular/common/locales/pl';
import { ApplicationRef, Component, type Type, signal } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { firstValueFrom } from 'rxjs';
import { MatchesListService } from '../offer/store/matches-list.service';
import { MatchesService } from '../offer/store/matches.service';
import { SortMatchesService } from '../offer/store/sort-matches.service';
import { MatchesListComponent } from '../offer/matches-list/matches-list.component';
import { drawByHand } from './hand-written-list';
import { matches } from './offer-feed';
import { flood, offerInPage, painted } from './offer-in-page';

/**
 * Measures how long the browser needs for a list of live matches while their odds change. The page's address selects
 * the variant:
 *
 * - ?variant=list: the app's own list
 * - ?variant=hand: a list without a framework
 * - ?variant=store: the app's stores process the new odds, but the list isn't updated
 */
const variant = new URLSearchParams(location.search).get('variant') ?? 'list';

@Component({
  selector: 'live-list',
  imports: [MatchesListComponent],
  template: `<matches-list [live]="true" sortBy="league" />`,
})
class LiveList {}

@Component({
  selector: 'app-root',
  imports: [NgComponentOutlet],
  template: `@if (list(); as list) {
    <ng-container *ngComponentOutlet="list" />
  }`,
})
class Root {
  readonly list = signal<Type<unknown> | null>(null);
}

registerLocaleData(pl);
const app = await bootstrapApplication(Root, {
  providers: offerInPage(matches),
});
const store = app.injector.get(MatchesService);

const longTasks: number[] = [];
new PerformanceObserver((list) => longTasks.push(...list.getEntries().map(({ duration }) => duration))).observe({
  type: 'longtask',
});

async function draw(): Promise<void> {
  if (variant === 'list') {
    (app.components[0]!.instance as Root).list.set(LiveList);
    app.injector.get(ApplicationRef).tick();
    return;
  }
  const options = { wsChannel: 'matches', parentId: 1, isLive: true };
  const records = await firstValueFrom(app.injector.get(MatchesListService).getSource(options));
  store.subscribeChannel('matches', 1);
  const groups = app.injector.get(SortMatchesService).groupMatchesByLeague(records);
  drawByHand(document.querySelector('app-root')!, groups, variant === 'hand' ? store : null);
}

Object.assign(window, {
  bench: {
    /** Returns the milliseconds from the request for the list until its first odds are painted. */
    async render(): Promise<number> {
      const start = performance.now();
      await draw();
      for (let isDrawn = false; !isDrawn; await painted()) isDrawn = !!document.querySelector('.qv-odds');
      return performance.now() - start;
    },

    /**
     * Changes odds at the given rate. `longestTask` is in milliseconds. Lost frames are counted only on request,
     * because the counting can take longer than rendering the list.
     */
    async run(perSecond: number, seconds: number, countsFrames = false) {
      longTasks.length = 0;
      let lostFrames = 0;
      let last = performance.now();
      let frame = 0;
      const next = (now: number) => {
        lostFrames += Math.max(0, Math.round((now - last) / (1000 / 60)) - 1);
        last = now;
        frame = requestAnimationFrame(next);
      };
      if (countsFrames) frame = requestAnimationFrame(next);
      await flood(store, perSecond, seconds);
      await painted();
      cancelAnimationFrame(frame);
      return { lostFrames, longestTask: Math.max(0, ...longTasks) };
    },

    /** Returns how many rows differ from the store. Each row is scrolled into view before it is read. */
    async wrong(): Promise<number> {
      const shown: string[] = [];
      for (const group of document.querySelectorAll('.qv-group')) {
        for (const block of ['start', 'end'] as const) {
          group.scrollIntoView({ block });
          for (let i = 0; i < 10; i++) await painted();
        }
        for (const row of group.querySelectorAll('.qv-match')) shown.push(row.textContent!.replace(/\s+/g, ''));
      }
      return store.listOf('matches_1').value.filter(({ participants: { home, away }, stats, primaryMarkets }, i) => {
        const [homeScore, awayScore] = stats!.score!.split(':');
        const odds = primaryMarkets[0]!.selections.map(({ rate }) => rate.decimal).join('');
        const text = `${stats!.currentMinute}\`na żywo${home}${homeScore}${away}${awayScore}${odds}`;
        return shown[i] !== text.replace(/\s+/g, '');
      }).length;
    },
  },
});
