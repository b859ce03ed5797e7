import { HttpClient } from '@angular/common/http';
import { Component, type ElementRef, computed, effect, inject, resource, signal, viewChild } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { MatchesListService } from '../../offer/store/matches-list.service';
import { MatchesService } from '../../offer/store/matches.service';
import type { Match } from '../../records/match.model';
import { namesOfEvent } from '../../sports/visualizations/shared/event-names';
import { scenes } from '../../sports/visualizations/shared/scenes';
import { type SportName, sports } from '../../sports/visualizations/shared/sports';
import { VisualizationsManager } from '../../sports/visualizations/shared/visualizations-manager';
import { VisualizationsComponent } from '../../sports/visualizations/visualizations.component';

const ROOT_GROUP = 1;
const SETS = { score: ['1', '0'], periodScore: ['5', '3'], setScore: ['5', '3'] } as const;
const TENNIS_POINTS = ['0:0', '15:0', '15:15', '30:15', '40:15'];

/** For developers: the match animation of any sport, with a button for each event that it shows. */
@Component({
  selector: 'match-animation-page',
  imports: [VisualizationsComponent],
  templateUrl: './match-animation-page.component.html',
  styles: `
    :host {
      display: block;
      max-width: 60rem;
      margin: auto;
    }
    header,
    fieldset {
      display: flex;
      flex-wrap: wrap;
      gap: var(--qv-2);
      padding: var(--qv-3);
      margin: 0;
      border: 0;
    }
    legend {
      padding: 0 0 var(--qv-1);
      color: var(--qv-ink-3);
    }
    button,
    select {
      max-width: 100%;
      min-height: 2.5rem;
      padding: 0 var(--qv-3);
      border: 1px solid var(--qv-line-firm);
      border-radius: var(--qv-r);
      background: var(--qv-surface);
      color: var(--qv-ink);
      font: inherit;
    }
    .is-active {
      background: var(--qv-accent);
      color: var(--qv-on-accent);
    }
  `,
})
export class MatchAnimationPage {
  private readonly http = inject(HttpClient);
  private readonly matchesService = inject(MatchesService);
  private readonly lists = inject(MatchesListService);
  private readonly box = viewChild<ElementRef<HTMLElement>>('box');
  private manager?: VisualizationsManager;
  private events = 0;

  protected readonly sports = Object.keys(sports) as SportName[];
  protected readonly sides = [
    { name: 'home', side: 1 },
    { name: 'away', side: 2 },
    { name: 'nobody', side: undefined },
  ] as const;
  /** The sport whose animation is shown. A new object restarts the animation, even for the same sport. */
  protected readonly scene = signal<{ sport: SportName }>({ sport: this.sports[0]! });
  protected readonly match = signal<Match | undefined>(undefined);
  protected readonly side = signal<1 | 2 | undefined>(1);
  protected readonly last = signal('');

  private readonly table = resource({
    params: () => this.scene().sport,
    loader: async ({ params }) => Object.keys(new (await scenes[params]())()._config.actions),
  });
  protected readonly types = computed(() => this.table.value() ?? []);

  private readonly live = resource({
    loader: async () => {
      const options = { wsChannel: 'matches', parentId: ROOT_GROUP, isLive: true } as const;
      const matches = await firstValueFrom(this.lists.getSource(options));
      this.matchesService.subscribeChannel('matches', ROOT_GROUP);
      return matches;
    },
  });
  protected readonly matches = computed(() =>
    (this.live.value() ?? []).filter(({ sportsGroups }) => sportsGroups[0]?.label === this.scene().sport),
  );

  constructor() {
    effect((onCleanup) => {
      const { sport } = this.scene();
      const container = this.box()?.nativeElement;
      if (!container) return;
      const manager = new VisualizationsManager({ baseUrl: 'visualization/', container, sportName: sport });
      this.manager = manager;
      onCleanup(() => manager.destroy());
    });
  }

  protected open(sport: SportName): void {
    this.match.set(undefined);
    this.scene.set({ sport });
  }

  /**
   * Shows the app's own animation of a live match. If the match had an id for the external match tracker, the tracker
   * would be shown instead, so these ids are removed.
   */
  protected follow(id: number): void {
    const match = this.matches().find((one) => one.id === id);
    this.match.set(match && { ...match, livescoreproId: undefined, scoreframeId: undefined });
  }

  protected next(): void {
    this.manager?.changeDemoAction();
  }

  protected send(type: string): void {
    this.last.set(type);
    const side = this.side();
    const match = this.match();
    if (match) {
      this.http.post('/control/event', { id: match.id, type, side }).subscribe();
      return;
    }
    // Each event gets a new score: an event with the same score would count as a repetition.
    const round = ++this.events;
    const { sport } = this.scene();
    const { eventTypeName, periodTypeName } = namesOfEvent({ eventType: type, period: 1 }, sport);
    const points = TENNIS_POINTS[round % TENNIS_POINTS.length]!.split(':') as [string, string];
    this.manager?.update({
      actionName: eventTypeName,
      event: {
        ...SETS,
        server: side,
        type,
        side,
        score: [`${round}`, '1'],
        gameScore: points,
        periodName: periodTypeName,
        participants: { home: 'Żubry Karniew', away: 'Fala Brzegówka' },
      },
    });
  }
}
