import { Component, DestroyRef, computed, effect, inject } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { filter } from 'rxjs';
import { startOfDay } from 'date-fns';
import { DialogOutletService } from '../../../core/dialogs/dialog-outlet.service';
import { MobileMenuBottomService } from '../../../core/page/mobile-menu-bottom.service';
import { CONNECTION_PROBLEM, type Loaded } from '../../../core/requests/loaded';
import type { MyBet } from '../../../records/my-bet.model';
import { AuthorizationService } from '../../../session/authorization.service';
import { LoginInvitationComponent } from '../../../session/navigation/login-invitation.component';
import { NavigationService } from '../../../session/navigation/navigation.service';
import { keptChoice } from '../../../session/navigation/page-memory.service';
import { PageScrollManagerService } from '../../../session/navigation/page-scroll-manager.service';
import { type MyBetsFilterMessage, MyBetsFiltersService } from '../../../ui/lists/my-bets-filters.service';
import { PaginationComponent } from '../../../ui/pagination/pagination.component';
import { LoadingStateComponent } from '../../../ui/views/loading-state.component';
import { PlaceBetService } from '../../betslip/services/placing/place-bet.service';
import { refreshPeriodically } from '../refresh-periodically';
import { MyBetsService } from '../my-bets.service';
import { MyBetsListItemMobileComponent } from './my-bets-list-item-mobile.component';
import { SubmenuFilterButtonComponent } from './submenu-filter-button.component';
import { TablesorterButtonMobileComponent } from './tablesorter-button-mobile.component';

const TABS = [
  { label: 'Wszystko', value: '' },
  { label: 'Otwarte', value: 'open' },
  { label: 'Zamknięte', value: 'closed' },
  { label: 'Zwroty', value: 'return' },
  { label: 'Wygrane', value: 'won' },
  { label: 'Przegrane', value: 'lost' },
];

const COLUMNS = [
  { label: 'data', value: 'created' },
  { label: 'Stawka', value: 'stake_total' },
  { label: 'wypłata', value: 'payout_net' },
  { label: 'typ', value: 'description' },
  { label: 'status', value: 'status_name' },
];

@Component({
  selector: 'my-bets-list',
  imports: [
    LoadingStateComponent,
    LoginInvitationComponent,
    MyBetsListItemMobileComponent,
    PaginationComponent,
    SubmenuFilterButtonComponent,
    TablesorterButtonMobileComponent,
  ],
  templateUrl: './my-bets-list.component.html',
  styles: `
    :host {
      display: block;
      container-type: inline-size;
    }
    /* The list fades while it loads. The delay avoids a flicker when loading is fast. */
    [aria-busy='true'] {
      opacity: 0.5;
      transition: opacity var(--qv-fast) 300ms;
    }
  `,
})
export class MyBetsListComponent {
  protected readonly myBets = inject(MyBetsService);
  private readonly navigation = inject(NavigationService);
  private readonly scroll = inject(PageScrollManagerService);
  private readonly session = inject(AuthorizationService);
  private readonly dialogs = inject(DialogOutletService);

  protected readonly tabs = TABS;
  protected readonly columns = COLUMNS;
  protected readonly isLoggedIn = toSignal(this.session.isLoggedIn);
  protected readonly state = computed((): Loaded<unknown> => {
    if (this.myBets.isLoading()) return { state: 'loading' };
    // Loaded coupons stay visible after a failed reload. A snackbar reports the failure.
    const isBare = !this.myBets.pagedMyBets().length;
    if (this.myBets.hasFailed() && isBare) return { state: 'failed', reason: CONNECTION_PROBLEM };
    return { state: 'ready', value: undefined };
  });

  constructor() {
    this.myBets.dateFrom = this.myBets.dateTo = '';
    // When a player returns from a coupon, the list opens at the page that he left.
    const page = keptChoice('page', 0);
    void this.myBets.open(page());
    effect(() => page.set(this.myBets.currentPage()));
    // The list is loaded after a player's login. A terminal's own account must not see this list, which would contain
    // the coupons of all customers.
    this.session.isLoggedIn.pipe(filter(Boolean), takeUntilDestroyed()).subscribe(() => {
      if (this.session.isLoggedInAsTerminal()) void this.dialogs.changePage('/');
      else if (!this.myBets.isLoaded && !this.myBets.isLoading()) this.reload();
    });
    inject(MyBetsFiltersService)
      .getMessage()
      .pipe(takeUntilDestroyed())
      .subscribe((message) => message.isApiFilter && this.filter(message));
    inject(PlaceBetService)
      .betPlacedSubject.pipe(takeUntilDestroyed())
      .subscribe(() => this.refresh());
    refreshPeriodically(() => this.refresh());

    const bottomMenu = inject(MobileMenuBottomService);
    bottomMenu.setBlockBottomMenu(true);
    inject(DestroyRef).onDestroy(() => bottomMenu.setBlockBottomMenu(false));
  }

  protected reload(): void {
    void this.myBets.getAll(true);
  }

  protected showDetails({ uuid }: MyBet): void {
    void this.navigation.navigateToBetDetails(uuid);
  }

  protected async changePage(page: number): Promise<void> {
    await this.myBets.getPage(page);
    if (this.myBets.currentPage() !== page) return;
    this.scroll.scrollToTop();
  }

  private filter({ additionalFilters, clear, filteredObject }: MyBetsFilterMessage): void {
    if (!additionalFilters) return void this.myBets.changeStatus(filteredObject?.statusValue ?? '');
    if (clear) this.myBets.dateFrom = this.myBets.dateTo = '';
    const { dateFromValue, dateToValue } = filteredObject ?? {};
    if (dateFromValue) this.myBets.dateFrom = startOfDay(dateFromValue).toISOString();
    if (dateToValue) this.myBets.dateTo = startOfDay(dateToValue).toISOString();
    this.reload();
  }

  private refresh(): void {
    if (this.isLoggedIn()) void this.myBets.refresh();
  }
}
