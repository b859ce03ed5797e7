import { DestroyRef, Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { filter, firstValueFrom, switchMap } from 'rxjs';
import type { Crumb } from '../../core/router-state/router-state';
import { selectLastBreadcrumbAndSubPage } from '../../core/router-state/router-selectors';
import { RouterStore } from '../../core/router-state/router-store.service';
import { HelperService } from '../../core/text/helper.service';
import { MatchesService } from '../store/matches.service';
import { SportsGroupsService } from '../store/sports-groups.service';
import { SingleMatchViewService } from './single-match-view.service';

/**
 * How many ids come before the match's id in an address. For upcoming matches, these are the sport, the region and the
 * league.
 */
const GROUP_IDS: Partial<Record<string, number>> = { 'pre-matches': 3, live: 1 };

/** Redirects old addresses, which contain only ids, to the current format: ids followed by names. */
@Service()
export class OldUrlRedirectorService {
  private readonly router = inject(Router);
  private readonly matchesService = inject(MatchesService);
  private readonly sportsGroupsService = inject(SportsGroupsService);
  private readonly helperService = inject(HelperService);
  private readonly matchPages = inject(SingleMatchViewService);

  constructor() {
    inject(RouterStore)
      .select(selectLastBreadcrumbAndSubPage)
      .pipe(
        // If the group or the match is unknown, there is no redirect.
        switchMap(({ lastBreadcrumb, subPage }) => this.currentAddress(lastBreadcrumb, subPage).catch(() => null)),
        takeUntilDestroyed(inject(DestroyRef)),
      )
      .subscribe((commands) => {
        if (!commands) return;
        // The old address must not stay in the browser's history, or the Back button would redirect the player again.
        // While a tapped link is still opening ('imperative'), the old address isn't in the history yet, so nothing is
        // replaced.
        const replaceUrl = this.router.currentNavigation()?.trigger !== 'imperative';
        void this.router.navigate(commands, { replaceUrl });
      });
  }

  private async currentAddress(crumb?: Partial<Crumb>, subPage = ''): Promise<unknown[] | null> {
    const count = GROUP_IDS[subPage];
    const params = crumb?.routerParams ?? [];
    if (!count || !params.length || this.hasParamsSportsGroupsName(params)) return null;
    const ids = params.slice(0, count);
    const matchId = params.length > count ? Number(params.at(-1)) : 0;
    const [names, participants] = await Promise.all([
      this.getSportsGroupsNames(ids),
      matchId ? this.getParticipantsText(matchId) : [],
    ]);
    return [crumb?.routerPath, ...ids, ...(matchId ? [matchId] : []), ...names, ...participants];
  }

  private hasParamsSportsGroupsName(params: string[]): boolean {
    return !params.every((param) => this.helperService.isNumeric(param));
  }

  private async getSportsGroupsNames(ids: string[]): Promise<string[]> {
    const groups = await firstValueFrom(this.sportsGroupsService.getFlattenedData().pipe(filter((all) => !!all)));
    return ids.map((id) => {
      const group = groups.find((one) => String(one.id) === id);
      if (!group) throw new Error(`no sports group ${id}`);
      return this.helperService.stringToUrl(group.name);
    });
  }

  private async getParticipantsText(matchId: number): Promise<string[]> {
    return [this.matchPages.wordOf((await this.matchesService.getMatchById(matchId)).participants)];
  }
}
