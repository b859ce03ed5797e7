import { ApplicationRef, Component, DestroyRef, type Signal, inject, input, signal } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { firstValueFrom } from 'rxjs';
import { VisibilityService } from '../core/live/visibility.service';
import { MatchesListService } from '../offer/store/matches-list.service';
import { MatchesService } from '../offer/store/matches.service';
import { RateButtonService } from '../offer/odds/rate-button.service';
import type { Match } from '../records/match.model';
import type { RateButtonData } from '../offer/odds/rate-button-data.model';
import { matches } from './offer-feed';
import { flood, offerInPage, painted } from './offer-in-page';

/**
 * 600 matches with three markets each. This benchmark measures the app's stores, so only the odds of the first market
 * are rendered, as simply as possible.
 */
const offer = Array.from({ length: 600 }, (_, i): Match => {
  const match = structuredClone(matches[i % matches.length]!);
  match.id = i + 1;
  match.primaryMarkets = [0, 1, 2].map((column) => {
    const market = structuredClone(match.primaryMarkets[0]!);
    const id = match.id * 10 + column;
    const selections = market.selections.map((selection, s) => ({ ...selection, id: id * 10 + s }));
    return { ...market, id, matchId: match.id, selections };
  });
  return match;
});

@Component({
  selector: 'odds-button',
  host: { style: 'display: inline-block; width: 50px; height: 18px; contain: strict' },
  template: `{{ data()().rate.decimal }}`,
})
class OddsButton {
  readonly data = input.required<Signal<RateButtonData>>();
}

@Component({
  selector: 'odds-list',
  imports: [OddsButton],
  template: `
    @for (group of groups; track $index) {
      <section style="content-visibility: auto; contain-intrinsic-height: auto 600px">
        @for (match of group; track match.id) {
          <p style="height: 20px; margin: 0">
            @for (button of match.buttons; track $index) {
              <odds-button [data]="button" />
            }
          </p>
        }
      </section>
    }
  `,
})
class OddsList {
  private readonly rateButtons = inject(RateButtonService);
  private readonly view = inject(DestroyRef);
  private readonly matches = store.listOf('matches_1').value.map((match) => ({
    id: match.id,
    buttons: match.primaryMarkets
      .slice(0, 1)
      .flatMap((market) =>
        market.selections.map((selection) => this.rateButtons.follow(match, market, selection, this.view)),
      ),
  }));
  protected readonly groups = Array.from({ length: 20 }, (_, i) => this.matches.slice(i * 30, (i + 1) * 30));
}

@Component({
  selector: 'app-root',
  imports: [OddsList],
  template: `@if (isShown()) {
    <odds-list />
  }`,
})
class Root {
  readonly isShown = signal(false);
}

const app = await bootstrapApplication(Root, {
  providers: offerInPage(offer),
});
const store = app.injector.get(MatchesService);
const visibility = app.injector.get(VisibilityService);
const root = app.components[0]!.instance as Root;
const source = app.injector.get(MatchesListService).getSource({ wsChannel: 'matches', parentId: 1, isLive: true });
const show = (isShown: boolean) => {
  root.isShown.set(isShown);
  app.injector.get(ApplicationRef).tick();
};

Object.assign(window, {
  bench: {
    async open(): Promise<void> {
      await firstValueFrom(source);
      source.subscribe();
      await painted();
      show(true);
      await painted();
    },

    /**
     * Returns how many messages were shown late. A message is late if the browser has painted a whole frame without its
     * odds.
     */
    async flood(perSecond: number, seconds: number): Promise<number> {
      let late = 0;
      let frames = 0;
      let isRunning = true;
      const waiting = new Map<number, { odds: string; frame: number }>();
      const rows = document.querySelectorAll('p');
      const check = () => {
        frames++;
        for (const [id, { odds, frame }] of waiting) {
          const text = [...rows[id - 1]!.children].map((button) => button.textContent).join(' ');
          if (text === odds) waiting.delete(id);
          else if (frames > frame + 1) {
            late++;
            waiting.delete(id);
          }
        }
        // The timeout delays `check` until the frame is finished, because Angular renders new odds during the frame.
        if (isRunning) requestAnimationFrame(() => setTimeout(check));
      };
      requestAnimationFrame(() => setTimeout(check));
      await flood(store, perSecond, seconds, ({ id, primaryMarkets }) => {
        const odds = primaryMarkets[0]!.selections.map(({ rate }) => rate.decimal).join(' ');
        waiting.set(id, { odds, frame: frames });
      });
      await painted();
      isRunning = false;
      return late;
    },

    /** Hides the page, and changes nearly every match while it is hidden. */
    async hide(): Promise<void> {
      visibility.visibilityChangeSubject$.next(false);
      await flood(store, 2000, 3);
    },

    async show(): Promise<void> {
      performance.mark('start');
      visibility.visibilityChangeSubject$.next(true);
      for (let frame = 0; frame < 60; frame++) await painted();
    },

    /** Closes and reopens the list many times. If the memory grows, something outlives a closed list. */
    async changePages(times: number): Promise<void> {
      for (let i = 0; i < times; i++) {
        show(i % 2 === 1);
        await painted();
      }
    },
  },
});
