import { Component, DOCUMENT, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { Router, RouterLink, RouterLinkActive } from '@angular/router';
import { EMPTY, catchError } from 'rxjs';
import { environment } from '../../environments/environment';
import { CmsService } from '../../modules/core/content/cms.service';
import type { MenuEntry } from '../../modules/core/content/documents';
import { DialogOutletService } from '../../modules/core/dialogs/dialog-outlet.service';
import { AuthorizationService } from '../../modules/core/session/authorization.service';
import { MobileGuardService } from '../../modules/shared/guards/mobile-guard.service';
import { MoneyAmountPipe } from './money-amount.pipe';

interface Row {
  text: string;
  icon: string;
  route: string;
  isPlain?: boolean;
}

const FIRST_ROWS: Row[] = [
  { text: 'Zakłady bukmacherskie', icon: 'sports/football.svg', route: '/pl/zaklady-bukmacherskie' },
  { text: 'Zakłady na żywo', icon: 'waves.svg', route: '/pl/zaklady-na-zywo/widok-pojedynczy' },
  { text: 'Sporty wirtualne', icon: 'virtual.svg', route: '/pl/sporty-wirtualne' },
  { text: 'wypłata', icon: 'cashout.svg', route: '/pl/wyplata' },
  { text: 'Płatności', icon: 'visa.svg', route: '/pl/platnosci' },
];
const LAST_ROWS: Row[] = [
  { text: 'Jak grać?', icon: 'instructions.svg', route: '/pl/jak-grac' },
  { text: 'wyniki', icon: 'about.svg', route: '/pl/wyniki' },
  { text: 'regulamin', icon: 'rules.svg', route: '/pl/regulamin' },
  { text: 'O nas', icon: 'about.svg', route: '/pl/o-nas' },
  { text: 'faq', icon: 'question.svg', route: '/pl/faq' },
];

/** The page's header and the panel that slides in from its menu button. */
@Component({
  selector: 'mobile-menu',
  imports: [RouterLink, RouterLinkActive, MoneyAmountPipe],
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

  protected readonly firstRows = FIRST_ROWS;
  protected readonly lastRows = LAST_ROWS;
  protected readonly originUrl = environment.gatewaysUrl.cms;
  protected readonly isMobileApp = inject(MobileGuardService).isMobileApp;
  protected readonly isMobileAppIOS = MobileGuardService.isMobileAppIOS();
  protected readonly isLoggedIn = toSignal(this.authorizationService.isLoggedIn);
  protected readonly balance = toSignal(this.authorizationService.balance);
  protected readonly bonusBalance = toSignal(this.authorizationService.bonusBalance);
  protected readonly currency = toSignal(this.authorizationService.currency);

  readonly menuVisible = signal<string | null>(null);
  protected readonly description = signal<MenuEntry[]>([]);

  constructor() {
    this.fetchData();
  }

  protected get username(): string | undefined {
    return this.authorizationService.username;
  }

  fetchData(): void {
    this.cmsService
      .getMenu()
      .pipe(catchError(() => EMPTY))
      .subscribe((entries) => this.description.set(entries));
  }

  toggleMenu(kind = 'normal'): void {
    this.menuVisible.update((open) => (open === kind ? null : kind));
    this.checkBodyClasses();
  }
  closeMenu(): void {
    if (!this.menuVisible()) return;
    this.menuVisible.set(null);
    this.checkBodyClasses();
  }
  checkBodyClasses(): void {
    for (const name of ['disable-scroll', 'mobile-menu'])
      this.document.body.classList.toggle(name, !!this.menuVisible());
  }

  redirectToSubPage(item: MenuEntry): void {
    void this.router.navigateByUrl(item.url);
    this.closeMenu();
  }

  openDialog(route: string): void {
    this.closeMenu();
    void this.dialogs.open(route);
  }
}
