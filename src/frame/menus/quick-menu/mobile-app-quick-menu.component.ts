import { NgTemplateOutlet } from '@angular/common';
import { Component, ElementRef, afterRenderEffect, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { Router, UrlSerializer, isActive } from '@angular/router';
import { combineLatest, connect, filter, map, merge, retry, startWith, switchMap, takeUntil, timer } from 'rxjs';
import { pageOf } from '../../../core/dialogs/dialog-address';
import { backoff } from '../../../core/requests/backoff';
import { selectSubPage, selectVisibleBreadcrumb } from '../../../core/router-state/router-selectors';
import { RouterStore } from '../../../core/router-state/router-store.service';
import { AppVersionService } from '../../../core/app-version/app-version.service';
import { type BreadcrumbItem, BreadcrumbManager } from '../../../offer/breadcrumb/breadcrumb-manager';
import { HelperService } from '../../../core/text/helper.service';
import { SportsGroupsService } from '../../../offer/store/sports-groups.service';
import { isPersonLoggedIn } from '../../../session/person-here';
import { MyBetsService } from '../../../betting/my-bets/my-bets.service';
import { SelectedSportsViewService } from '../../../sports/selected-sports-view/selected-sports-view.service';
import type { SportsGroup } from '../../../records/sports-group.model';
import { SidebarSportsCheckboxDataControllerService } from '../../../offer/sidebar-sports/sidebar-sports-checkbox-data-controller.service';
import { SidebarSportsService } from '../../../offer/sidebar-sports/sidebar-sports.service';
import { MY_BETS, SECTION_TABS, STRIP_PAGES, UPDATE } from '../menu-pages';
import { BaseQuickMenuComponent } from './base-quick-menu.component';
import { MenuLocation } from './mobile-quick-menu.service';
import { PromotedEventsService } from './promoted-events.service';
import { QuickMenuItemComponent } from './quick-menu-item.component';

/** Milliseconds that the strip waits for the promoted leagues before it shows the entries after them. */
const TIMEOUT = 3000;
/** Icons of the breadcrumb's sport, region and league. The first is empty because each sport has its own icon. */
const LEVEL_ICONS = ['', 'countries/world', 'countries/emblem'];

/**
 * The quick menu, a strip of links below the header. On pages of the offer it lists sports, on all other pages the
 * app's other areas.
 */
@Component({
  selector: 'mobile-app-quick-menu',
  imports: [NgTemplateOutlet, QuickMenuItemComponent],
  templateUrl: './mobile-app-quick-menu.component.html',
  styleUrl: './mobile-app-quick-menu.component.css',
  host: { role: 'navigation', 'aria-label': 'Szybkie menu' },
})
export class MobileAppQuickMenuComponent extends BaseQuickMenuComponent {
  private readonly router = inject(Router);
  private readonly state = inject(RouterStore);
  private readonly helper = inject(HelperService);
  private readonly sidebar = inject(SidebarSportsService);
  private readonly choices = inject(SidebarSportsCheckboxDataControllerService);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly breadcrumbManager = new BreadcrumbManager();

  protected readonly tabs = SECTION_TABS;
  protected readonly myBets = MY_BETS;
  protected readonly selectedLeagues = '/pl/zaklady-bukmacherskie/wybrane-sporty';
  protected readonly earlyCashoutCount = toSignal(inject(MyBetsService).earlyCashoutCount$);
  private readonly isPersonHere = isPersonLoggedIn();
  private readonly updateApp = toSignal(inject(AppVersionService).updateApp);
  protected readonly isActive = new Map(
    [UPDATE, ...STRIP_PAGES].map((page) => [page, isActive(page.link, this.router, { queryParams: 'ignored' })]),
  );
  protected readonly otherLinks = computed(() =>
    [...(this.updateApp() ? [UPDATE] : []), ...STRIP_PAGES].filter((page) => page !== MY_BETS || this.isPersonHere()),
  );

  /**
   * The promoted leagues. Until they have loaded, the strip also hides the entries that follow them, because these
   * would move when the leagues appear.
   */
  protected readonly promotedLeagues = toSignal(this.readPromotedLeagues());
  /** Whether the strip lists the promoted leagues instead of the sports. */
  protected readonly promotedLeaguesActive = signal(false);
  protected readonly activePopularCompetition = signal<number | undefined>(undefined);

  protected readonly breadcrumb = signal<readonly BreadcrumbItem[]>([]);
  protected readonly breadcrumbExpanded = signal(false);
  private readonly subPage = toSignal(this.state.select(selectSubPage));
  protected readonly hasBreadcrumb = computed(() => this.breadcrumb().length > 1 && this.subPage() === 'pre-matches');

  constructor() {
    super();
    this.followBreadcrumb();
    inject(SelectedSportsViewService)
      .visible.pipe(takeUntilDestroyed())
      .subscribe((isVisible) => this.promotedLeaguesActive.set(isVisible));
    // Leagues can also be selected outside this strip. After a reload, for example, the selection comes from the page's
    // address.
    this.sidebar.sidemenuChanged
      .pipe(startWith(this.sidebar.sidemenu), takeUntilDestroyed())
      .subscribe(({ leagues }) => this.activePopularCompetition.set(leagues.length === 1 ? leagues[0] : undefined));
    afterRenderEffect({ read: () => this.showActive() });
  }

  override changeMenuLocation(location: MenuLocation): void {
    super.changeMenuLocation(location);
    this.menu.selectedPrematchSportId.set(null);
    this.menu.selectedLiveSportId.set(null);
    if (location === MenuLocation.PreMatches) this.promotedLeaguesActive.set(false);
  }

  protected selectPopularCompetitionsSports(): void {
    const [first] = this.promotedLeagues() ?? [];
    if (!first) return;
    this.promotedLeaguesActive.set(true);
    this.onClickLeague(first.league.id, first.league.parentId);
  }

  /** Selects this league and deselects all others, so that the page of the selected leagues shows only this one. */
  protected onClickLeague(leagueId: number, regionId: number): void {
    this.choices.clearSelectedData();
    this.sidebar.clearAll(true);
    this.choices.updateSelectedLeaguesIds(regionId, [leagueId]);
  }

  protected toggleBreadcrumb(): void {
    this.breadcrumbExpanded.update((isExpanded) => !isExpanded);
  }

  protected addressOf(section: string, { id, name }: SportsGroup): (string | number)[] {
    return [section, id, this.helper.stringToUrl(name)];
  }
  protected addressOfCrumb({ routerPath, routerParams }: BreadcrumbItem): string[] {
    return [routerPath, ...routerParams];
  }
  protected iconOfCrumb({ label }: BreadcrumbItem, level: number): string {
    return LEVEL_ICONS[level] || `sports/${label}`;
  }

  private readPromotedLeagues() {
    const promoted = inject(PromotedEventsService);
    const { opened$ } = inject(SportsGroupsService).wsService;
    return promoted.getEvents().pipe(
      switchMap((ids) => promoted.getLeagues(ids)),
      retry({ delay: (_, attempt) => backoff(attempt, opened$) }),
      connect((answer) =>
        merge(
          answer,
          timer(TIMEOUT).pipe(
            map(() => []),
            takeUntil(answer),
          ),
        ),
      ),
    );
  }

  private followBreadcrumb(): void {
    const groups = inject(SportsGroupsService).getFlattenedData();
    const page = this.state.select((state) => state).pipe(filter(({ url }) => url !== null));
    const serializer = inject(UrlSerializer);
    let shown: string | undefined;
    combineLatest([groups, page])
      .pipe(takeUntilDestroyed())
      .subscribe(([all, state]) => {
        if (!all) return;
        const subPage = selectSubPage(state);
        const named = this.breadcrumbManager.unSanitizeSportsGroupsLabels(
          all,
          [],
          selectVisibleBreadcrumb(state),
          subPage,
        );
        this.breadcrumb.set(this.breadcrumbManager.overrideLabelsFromSportsGroups(named.slice(1), all));
        const address = pageOf(serializer, state.url!);
        // If the player has collapsed the breadcrumb, it stays collapsed until another page opens. Opening a dialog or
        // reloading the list of sports must not expand it.
        if (address === shown) return;
        shown = address;
        // A tap on a sport expands the breadcrumb. If the page was opened by its address, no sport is selected yet, and
        // the breadcrumb stays collapsed.
        this.breadcrumbExpanded.set(subPage === 'pre-matches' && this.menu.selectedPrematchSportId() !== null);
      });
  }

  /**
   * Scrolls the menu strip sideways until the link to the current page is visible. `scrollIntoView()` isn't used,
   * because it could also move the page up or down.
   */
  private showActive(): void {
    const { location, selectedPrematchSportId, selectedLiveSportId, liveSports, sportsGroups } = this.menu;
    const changes = [location, selectedPrematchSportId, selectedLiveSportId, liveSports, sportsGroups];
    const leagues = [this.promotedLeagues, this.promotedLeaguesActive, this.activePopularCompetition];
    for (const change of [...changes, ...leagues, this.breadcrumb]) change();
    // The last entry of an expanded breadcrumb is the current page.
    const entry = this.hasBreadcrumb() && this.breadcrumbExpanded() ? ':last-child' : '.is-active';
    const strip = this.element.querySelector('ul');
    const active = [...this.element.querySelectorAll<HTMLElement>(`ul:first-of-type > ${entry}`)].at(-1);
    strip?.scrollTo?.({
      left: active ? active.offsetLeft - (strip.clientWidth - active.offsetWidth) / 2 : 0,
      behavior: 'smooth',
    });
  }
}
