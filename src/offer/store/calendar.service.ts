import { HttpParams } from '@angular/common/http';
import { Service, inject, signal } from '@angular/core';
import { addDays } from 'date-fns';
import type { Match } from '../../records/match.model';
import { TablesorterService, compareTexts } from '../../ui/lists/tablesorter.service';
import { ServerClock } from '../../core/requests/server-clock.service';
import { BaseApiService } from '../../core/sportsbook/base-api.service';

export interface Choice {
  code: number | string;
  name: string;
}

const FIVE_MINUTES = 300_000;

/**
 * The calendar of upcoming matches, one day at a time, in pages. Its filters offer the sports and regions of all
 * matches loaded so far.
 */
@Service()
export class CalendarService extends BaseApiService {
  private readonly clock = inject(ServerClock);
  private readonly tablesorter = inject(TablesorterService);
  /** The block of matches that was loaded last. One block contains several pages. */
  matches: Match[] = [];
  readonly pagedMatches = signal<readonly Match[]>([]);
  readonly currentDay = signal(0);
  /** The days that can be chosen, in days from today. */
  readonly days = [0, 1, 2, 3, 4, 5, 6, 7] as const;
  readonly allCompetitions = signal<readonly Choice[]>([]);
  readonly allRegions = signal<readonly Choice[]>([]);
  /** The values chosen in the calendar's filters, by filter name. */
  filters: { 'calendar.filter.region'?: string; 'calendar.filter.competition'?: number[]; [name: string]: unknown } =
    {};
  dateFrom?: Date;
  dateTo?: Date;

  constructor() {
    super();
    this.url += `${this.offerUrl}calendar/`;
  }

  setDay(day: number, page = 0): Promise<void> {
    this.currentDay.set(day);
    return this.getDayMatches(day, page);
  }

  /** Loads the matches of a day. Each day starts at the current time of day, not at midnight. */
  getDayMatches(day: number, page = 0): Promise<void> {
    const now = this.clock.now();
    this.dateFrom = addDays(now, day);
    this.dateTo = addDays(now, day + 1);
    return this.filter(page);
  }

  filter(page = 0): Promise<void> {
    this.isDirty = true;
    return this.getPage(page);
  }

  async getPage(page: number): Promise<void> {
    const answer = await this.readPage(
      page,
      this.matches,
      (range) =>
        this.http.get<Match[]>(this.url, {
          headers: this.headers.set('Range', range),
          params: this.query(),
          observe: 'response',
        }),
      (block) => this.tablesorter.sortBy(block, 'date'),
    );
    if (!answer) return;
    if (answer.block !== this.matches) this.extendChoices(answer.block);
    this.matches = answer.block;
    this.pagedMatches.set(answer.rows);
  }

  private query(): HttpParams {
    const region = this.filters['calendar.filter.region'];
    const competitions = this.filters['calendar.filter.competition'] ?? [];
    let params = new HttpParams();
    if (this.dateFrom) params = params.set('date_from', roundedTime(this.dateFrom));
    if (this.dateTo) params = params.set('date_to', roundedTime(this.dateTo));
    if (region) params = params.set('region', region);
    if (competitions.length) params = params.set('sports_groups_ids', competitions.join(','));
    return params;
  }

  private extendChoices(matches: Match[]): void {
    const sports = matches.flatMap(({ sportsGroups: [sport] = [] }) => (sport ? [{ ...sport, code: sport.id }] : []));
    const regions = matches.flatMap(({ sportsGroups: [, region] = [] }) =>
      region ? [{ ...region, code: region.label }] : [],
    );
    this.allCompetitions.update((known) => withChoices(known, sports));
    this.allRegions.update((known) => withChoices(known, regions));
  }
}

const roundedTime = (time: Date): string =>
  new Date(Math.round(time.getTime() / FIVE_MINUTES) * FIVE_MINUTES).toISOString();

function withChoices(known: readonly Choice[], found: readonly Choice[]): readonly Choice[] {
  const choices = new Map(known.map((choice) => [choice.code, choice]));
  for (const { code, name } of found) if (!choices.has(code)) choices.set(code, { code, name });
  if (choices.size === known.length) return known;
  return [...choices.values()].sort((a, b) => compareTexts(a.name, b.name));
}
