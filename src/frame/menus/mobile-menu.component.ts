import { NgComponentOutlet, NgTemplateOutlet } from '@angular/common';
import {
  Component,
  DOCUMENT,
  DestroyRef,
  type ElementRef,
  computed,
  effect,
  inject,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { Router, RouterLink, RouterLinkActive } from '@angular/router';
import { retry } from 'rxjs';
import { config } from '../../environments/config';
import { environment } from '../../environments/environment';
import { BackbuttonService } from '../../core/device/backbutton.service';
import { lockScroll } from '../../core/page/scroll-lock';
import { TapShieldService } from '../../core/page/tap-shield.service';
import { AppVersionService } from '../../core/app-version/app-version.service';
import { CmsService } from '../../core/content/cms.service';
import type { MenuEntry } from '../../core/content/documents';
import { lazyCode } from '../../core/page/lazy-code';
import { backoff } from '../../core/requests/backoff';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';
import { AuthorizationService } from '../../session/authorization.service';
import { isPersonLoggedIn } from '../../session/person-here';
import { NavigationService } from '../../session/navigation/navigation.service';
import { ChangeLanguageAppComponent } from './change-language-app.component';
import { UserActivityControlComponent } from './user-activity-control.component';
import { makeInert } from '../../betting/betslip/screens/over-page';
import { ToggleService } from '../../betting/betslip/toggle.service';
import { MyBetsService } from '../../betting/my-bets/my-bets.service';
import { MY_BETS, SECTION_TABS, SIDE_MENU } from './menu-pages';
import { QuickMenuItemComponent } from './quick-menu/quick-menu-item.component';
import { MobileGuardService } from '../../core/device/mobile-guard.service';
import { AppType } from '../../records/app.enums';
import { HeaderAccount } from './header-account';
import { MoneyAmountPipe } from '../../ui/pipes/money-amount.pipe';

/**
 * These parts of the page ignore taps while the menu is open. The list must not contain the `betslip` element, because
 * it also shows the results of placed bets. The player must be able to close such a message at any time.
 */
const PAGE_BEHIND_MENU = 'mobile-app-quick-menu, .qv-sports-column, main, .qv-panel, mobile-menu-bottom';

/** The page's header and the side menu, which opens from the header's menu button. */
@Component({
  selector: 'mobile-menu',
  imports: [
    ChangeLanguageAppComponent,
    MoneyAmountPipe,
    NgComponentOutlet,
    NgTemplateOutlet,
    QuickMenuItemComponent,
    RouterLink,
    RouterLinkActive,
    UserActivityControlComponent,
  ],
  templateUrl: './mobile-menu.component.html',
  styleUrl: './mobile-menu.component.css',
  host: { '(document:keydown.escape)': 'closeMenu()' },
})
export class MobileMenuComponent {
  private readonly document = inject(DOCUMENT);
  private readonly router = inject(Router);
  private readonly dialogs = inject(DialogOutletService);
  private readonly authorizationService = inject(AuthorizationService);
  private readonly cmsService = inject(CmsService);
  private readonly navigationService = inject(NavigationService);

  protected readonly tabs = Object.values(SECTION_TABS);
  protected readonly originUrl = environment.gatewaysUrl.cms;
  /** A terminal's menu has no entries that lead out of the app. */
  protected readonly isTerminal = config.app === AppType.terminal;
  /**
   * A terminal shows "Moje zakłady" only while a person is logged in. The other editions always show this entry, and
   * ask guests to log in.
   */
  protected readonly sections = computed(() =>
    SIDE_MENU.sections.filter((page) => page !== MY_BETS || !this.isTerminal || this.isPersonHere()),
  );
  protected readonly account = inject(HeaderAccount);
  protected readonly isMobileApp = inject(MobileGuardService).isMobileApp;
  protected readonly isMobileAppIOS = MobileGuardService.isMobileAppIOS();
  protected readonly pages = [
    ...SIDE_MENU.pages,
    ...(this.isMobileApp && !this.isMobileAppIOS ? [SIDE_MENU.version] : []),
    // A terminal shows the app's own page on responsible gaming. The other editions link to the page on the operator's
    // site.
    ...(this.isTerminal ? [SIDE_MENU.responsibleGaming] : []),
  ];
  protected readonly myBets = MY_BETS;
  protected readonly promotions = SIDE_MENU.promotions;
  protected readonly help = SIDE_MENU.help;
  protected readonly isLoggedIn = toSignal(this.authorizationService.isLoggedIn);
  protected readonly isPersonHere = isPersonLoggedIn();
  protected readonly balance = toSignal(this.authorizationService.balance);
  protected readonly bonusBalance = toSignal(this.authorizationService.bonusBalance);
  protected readonly currency = toSignal(this.authorizationService.currency);

  protected readonly earlyCashoutCount = toSignal(inject(MyBetsService).earlyCashoutCount$);
  /** Whether the app is too old to be used. Only the page with the update is then available. */
  protected readonly blockApp = toSignal(inject(AppVersionService).blockApp);

  private readonly destroyRef = inject(DestroyRef);
  private readonly tapShield = inject(TapShieldService);
  private readonly menuButton = viewChild<ElementRef<HTMLElement>>('menuButton');
  private readonly panel = viewChild<ElementRef<HTMLElement>>('panel');
  private readonly toggleService = inject(ToggleService);
  readonly menuVisible = signal<string | null>(null);
  protected readonly description = signal<MenuEntry[]>([]);

  protected readonly quickMenu = lazyCode(() =>
    import('./quick-menu/mobile-app-quick-menu.component').then((m) => m.MobileAppQuickMenuComponent),
  );

  constructor() {
    void this.quickMenu.show();
    const backbutton = inject(BackbuttonService);
    effect((onClose) => {
      const kind = this.menuVisible();
      if (!kind) return;
      const layer = backbutton.subscribe(
        () => this.closeMenu(),
        () => this.toggleMenu(kind),
      );
      onClose(() => layer.unsubscribe());
    });
    makeInert(PAGE_BEHIND_MENU, () => !!this.menuVisible());
    effect(() => this.panel()?.nativeElement.focus({ preventScroll: true }));
    // An app that is too old shows only the page with the update. An open menu must be closed first, because it keeps
    // the page from scrolling.
    effect(() => this.blockApp() && untracked(() => this.closeMenu()));
    this.fetchData();
  }

  protected get username(): string | undefined {
    return this.authorizationService.username;
  }

  fetchData(): void {
    this.cmsService
      .getMenu()
      .pipe(retry({ delay: (_, attempt) => backoff(attempt) }), takeUntilDestroyed(this.destroyRef))
      .subscribe((entries) => this.description.set(entries));
  }

  toggleMenu(kind = 'normal'): void {
    this.menuVisible.update((open) => (open === kind ? null : kind));
    this.checkBodyClasses();
  }
  closeMenu(): void {
    if (!this.menuVisible()) return;
    // Moves the focus from the closing panel to the menu button, so that a dialog opened from the menu can return the
    // focus to this button.
    if (this.document.activeElement?.closest('#side-menu'))
      this.menuButton()?.nativeElement.focus({ preventScroll: true });
    this.menuVisible.set(null);
    this.checkBodyClasses();
  }
  checkBodyClasses(): void {
    this.document.body.classList.toggle('mobile-menu', !!this.menuVisible());
    lockScroll(this.document, !!this.menuVisible());
    this.tapShield.raise();
  }

  protected goToContent(): void {
    this.document.querySelector('main')?.focus();
  }
  protected goToBetslip(): void {
    this.toggleService.toggle(true);
    if (this.toggleService.isDocked) this.document.querySelector<HTMLElement>('betslip .qv-panel')?.focus();
  }

  redirectToSubPage(item: MenuEntry): void {
    void this.router.navigateByUrl(item.url);
    this.closeMenu();
  }

  logIn(): void {
    this.closeMenu();
    void this.navigationService.navigateToLogin();
  }
  protected logOut(): void {
    this.closeMenu();
    void this.dialogs.openAtOnce('logout');
  }
  openDialog(route: string): void {
    this.closeMenu();
    void this.dialogs.open(route);
  }
}
