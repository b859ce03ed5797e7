import { Service, computed, inject, signal } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { NavigationEnd, PRIMARY_OUTLET, Router, type UrlSegmentGroup } from '@angular/router';
import { EMPTY, filter, switchMap } from 'rxjs';
import { selectSubPage } from '../../../core/router-state/router-selectors';
import { RouterStore } from '../../../core/router-state/router-store.service';
import { HelperService } from '../../../core/text/helper.service';
import { SportsGroupsService } from '../../../offer/store/sports-groups.service';
import type { SportsGroup } from '../../../records/sports-group.model';
import { MobileMenuLiveService } from './mobile-menu-live.service';

export const MenuLocation = { PreMatches: 0, Live: 1 } as const;
export type MenuLocation = (typeof MenuLocation)[keyof typeof MenuLocation];

/** Works out from the page's address which entries of the quick menu are selected. */
@Service()
export class MobileQuickMenuService {
  private readonly router = inject(Router);
  private readonly helper = inject(HelperService);
  private readonly subPage = toSignal(inject(RouterStore).select(selectSubPage));

  /** Whether the page shows upcoming or live matches; null on pages outside the offer. */
  readonly location = signal<MenuLocation | null>(null);
  /** Sports with upcoming matches. */
  readonly sportsGroups = signal<readonly SportsGroup[]>([]);
  readonly liveSports = signal<readonly SportsGroup[]>([]);
  /**
   * Despite their names, `selectedPrematchSportId`, `selectedPrematchRegionId` and `selectedLiveSportId` hold positions
   * in the lists, not ids. The signals for leagues and matches hold real ids.
   */
  readonly selectedPrematchSportId = signal<number | null>(null);
  readonly selectedPrematchRegionId = signal<number | null>(null);
  readonly selectedPrematchLeagueId = signal<number | null>(null);
  readonly selectedLiveSportId = signal<number | null>(null);
  readonly selectedLiveMatchId = signal<number | null>(null);

  constructor() {
    const live = inject(MobileMenuLiveService);
    inject(SportsGroupsService)
      .getTreeData()
      .subscribe((tree) => {
        const sport = this.sportsGroups()[this.selectedPrematchSportId() ?? -1];
        const region = sport?.children?.[this.selectedPrematchRegionId() ?? -1];
        this.sportsGroups.set(tree.filter(({ count }) => count.prematch));
        // The selection is stored as positions in the tree of sports, and these may differ in the new tree. So the
        // sport and region are selected again by their ids.
        if (sport) this.changePrematchSport(sport.id);
        if (sport && region) this.changePrematchRegion(sport.id, region.id);
        this.changeLocation(this.router.url);
      });
    toObservable(computed(() => this.location() === MenuLocation.Live))
      .pipe(switchMap((isLive) => (isLive ? live.sports : EMPTY)))
      .subscribe((sports) => {
        this.liveSports.set(sports);
        this.changeLocation(this.router.url);
      });
    this.router.events
      .pipe(filter((event) => event instanceof NavigationEnd))
      .subscribe(({ urlAfterRedirects }) => this.changeLocation(urlAfterRedirects));
  }

  changeLocation(address: string): void {
    const subPage = this.subPage();
    if (subPage === 'live') this.changeLocationForLive(address);
    else if (subPage === 'pre-matches') this.changeLocationForPrematches(address);
    else this.location.set(null);
  }

  changePrematchSport(sportId: number | null): void {
    this.selectedPrematchRegionId.set(null);
    this.selectedPrematchSportId.set(positionOf(sportId, this.sportsGroups()));
  }
  changePrematchRegion(sportId: number, regionId: number): void {
    const sport = this.sportsGroups().find(({ id }) => id === sportId);
    this.selectedPrematchRegionId.set(positionOf(regionId, sport?.children ?? []));
  }
  changeLiveSport(sportId: number | null): void {
    this.selectedLiveSportId.set(positionOf(sportId, this.liveSports()));
  }

  private changeLocationForLive(address: string): void {
    this.location.set(MenuLocation.Live);
    const [sport, match] = this.idsInAddress(address, 3, 'live');
    this.changeLiveSport(sport ?? null);
    this.selectedLiveMatchId.set(match ?? null);
  }

  /** If the address names no sport, the last selected sport stays marked. */
  private changeLocationForPrematches(address: string): void {
    this.location.set(MenuLocation.PreMatches);
    const [sport, region, league] = this.idsInAddress(address, 2, 'pre-matches');
    if (sport) this.changePrematchSport(sport);
    if (sport && region) this.changePrematchRegion(sport, region);
    this.selectedPrematchLeagueId.set(league ?? null);
  }

  private idsInAddress(address: string, partsToSkip: number, subPage: string): (number | undefined)[] {
    const parts = pagePath(this.router.parseUrl(address).root).slice(partsToSkip);
    return this.helper.removeNamesFromUrlParts(parts, subPage).map((part) => Number(part) || undefined);
  }
}

const positionOf = (id: number | null, groups: readonly SportsGroup[]): number | null => {
  const position = groups.findIndex((group) => group.id === id);
  return position < 0 ? null : position;
};

/** Returns the page's path without the path of an open dialog, which is a separate router outlet. */
const pagePath = ({ segments, children }: UrlSegmentGroup): string[] => [
  ...segments.map(({ path }) => path),
  ...(children[PRIMARY_OUTLET] ? pagePath(children[PRIMARY_OUTLET]) : []),
];
