import { Service, signal } from '@angular/core';
import { BehaviorSubject, type Observable, firstValueFrom } from 'rxjs';
import type { ResultMatch, ResultSelection } from '../../records/results.model';
import type { SportsGroup } from '../../records/sports-group.model';
import { expectList } from '../../core/sportsbook/answers';
import { BaseApiService } from '../../core/sportsbook/base-api.service';

type GroupType = 'virtual' | (string & {}) | undefined;

/** The results centre: sports, settled matches of a sport, settled selections of a match. */
@Service()
export class ResultsService extends BaseApiService {
  sportsGroupId?: number;
  matchId?: number;
  matchesDateFrom = '';
  matchesDateTo = '';
  matches: ResultMatch[] = [];
  selections: ResultSelection[] = [];
  readonly pagedMatches = signal<readonly ResultMatch[]>([]);
  readonly pagedSelections = signal<readonly ResultSelection[]>([]);
  readonly isLoading = signal(false);
  readonly virtualSportsGroups = new BehaviorSubject<SportsGroup[]>([]);
  private type: GroupType;
  /**
   * Whether matches or selections were loaded last. `rangeOffset` and `totalItemsCount` describe only the list that was
   * loaded last, so switching between matches and selections always requires a new request.
   */
  private listInMemory?: 'matches' | 'selections';

  constructor() {
    super();
    this.url += this.resultsCenterUrl;
    this.readSports().subscribe({
      next: (sports) => this.virtualSportsGroups.next(sports.filter(({ type }) => type === 'virtual')),
      error: () => undefined,
    });
  }

  get groupType(): GroupType {
    return this.type;
  }
  set groupType(type: GroupType) {
    this.type = type;
    this.selections = [];
    this.pagedSelections.set([]);
  }

  getVirtualSportsGroups(): Observable<SportsGroup[]> {
    return this.virtualSportsGroups.asObservable();
  }

  getSports(): Promise<SportsGroup[]> {
    return firstValueFrom(this.readSports()).catch((error: unknown) => this.handleError(error));
  }

  getAllMatches(force = false, page = 0): Promise<void> {
    this.isDirty ||= force;
    return this.getMatchesPage(page);
  }

  getAllSelections(force = false, page = 0): Promise<void> {
    this.isDirty ||= force;
    return this.getSelectionsPage(page);
  }

  async getMatchesPage(page: number): Promise<void> {
    const answer = await this.readResults('matches', page, this.matches, {
      sport_id: `${this.sportsGroupId}`,
      date_from: this.matchesDateFrom,
      date_to: this.matchesDateTo,
    });
    if (!answer) return;
    this.matches = answer.block;
    this.pagedMatches.set(answer.rows);
  }

  async getSelectionsPage(page: number): Promise<void> {
    const answer = await this.readResults('selections', page, this.selections, { match_id: `${this.matchId}` });
    if (!answer) return;
    this.selections = answer.block;
    this.pagedSelections.set(answer.rows);
  }

  private async readResults<Row>(
    list: 'matches' | 'selections',
    page: number,
    block: Row[],
    params: Record<string, string>,
  ): Promise<{ block: Row[]; rows: Row[] } | undefined> {
    if (this.listInMemory !== list) this.isDirty = true;
    this.isLoading.set(true);
    const url = `${this.url}${this.type === 'virtual' ? 'virtual-' : ''}${list}/`;
    const read = (range: string) =>
      this.http.get<Row[]>(url, { headers: this.headers.set('Range', range), params, observe: 'response' });
    const answer = await this.readPage(page, block, read).catch((error: unknown) => {
      this.isLoading.set(false);
      throw error;
    });
    // If `answer` is undefined, a newer request has replaced this one. `isLoading` stays true until the newer request
    // ends.
    if (answer) {
      this.listInMemory = list;
      this.isLoading.set(false);
    }
    return answer;
  }

  private readSports(): Observable<SportsGroup[]> {
    const headers = this.headers.set('Range', '=0-9999');
    return this.http.get(`${this.url}sports/`, { headers }).pipe(expectList<SportsGroup>());
  }
}
