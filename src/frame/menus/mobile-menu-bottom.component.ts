import { Component, DOCUMENT, DestroyRef, inject, input, signal, computed } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { Router, RouterLink, RouterLinkActive, isActive } from '@angular/router';
import { ToggleService } from '../../betting/betslip/toggle.service';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';
import { PickedSelections } from '../../offer/odds/picked-selections';
import { AuthorizationService } from '../../session/authorization.service';
import { MobileMenuBottomService } from '../../core/page/mobile-menu-bottom.service';

/**
 * Pixels. The hidden bottom bar returns when the player scrolls up by more than this, or comes closer than this to the
 * page's end.
 */
const MOVE_UP_MENU_THRESHOLD = 30;

/** An entry of the bar is marked on all pages of its section, so only the beginning of the address is compared. */
const SECTION = { paths: 'subset', queryParams: 'ignored', matrixParams: 'ignored', fragment: 'ignored' } as const;

/** The bar with five entries at the screen's lower edge. It hides while a player scrolls down. */
@Component({
  selector: 'mobile-menu-bottom',
  imports: [RouterLink, RouterLinkActive],
  templateUrl: './mobile-menu-bottom.component.html',
  // The five labels must fit side by side, whatever text size is set on the phone.
  styles: `
    .qv-cap {
      font-size: min(var(--qv-text-2xs), 3.4vw);
    }
  `,
  host: { '(document:click)': 'clickout()' },
})
export class MobileMenuBottomComponent {
  readonly appBlocked = input(false);

  private readonly document = inject(DOCUMENT);
  protected readonly toggleService = inject(ToggleService);
  private readonly dialogs = inject(DialogOutletService);
  private readonly mobileMenuBottomService = inject(MobileMenuBottomService);
  protected readonly isLoggedIn = toSignal(inject(AuthorizationService).isLoggedIn);
  private readonly picked = toSignal(inject(PickedSelections).ids, { requireSync: true });
  protected readonly betslipSelectionsNumber = computed(() => this.picked().size);
  protected readonly isStart = isActive('/pl', inject(Router), { ...SECTION, paths: 'exact' });
  /** The entry "na żywo" links to one of the live pages, but is marked on all of them. */
  protected readonly isLive = isActive('/pl/zaklady-na-zywo', inject(Router), SECTION);
  protected readonly hideBottomNavigation = signal(false);
  protected readonly activeBetSlip = signal(false);
  private previousScrollHeight = 0;
  private moveUpAccumulator = 0;

  constructor() {
    this.toggleService.betslipActive = false;
    // The listener isn't bound in the template, where every scroll event would trigger change detection.
    const onWindowScroll = () => this.onWindowScroll();
    addEventListener('scroll', onWindowScroll, { passive: true });
    inject(DestroyRef).onDestroy(() => removeEventListener('scroll', onWindowScroll));
  }

  toggleBetslip(): void {
    this.toggleService.toggle();
  }

  protected uncoverPage(): void {
    if (this.toggleService.betslipActive) this.toggleService.toggle(false);
  }

  register(): void {
    void this.dialogs.open('register');
  }

  onWindowScroll(): void {
    this.hideBottomMenu();
  }

  clickout(): void {
    this.activeBetSlip.set(this.betslipSelectionsNumber() > 0);
  }

  private hideBottomMenu(): void {
    if (!this.isLoggedIn() || this.mobileMenuBottomService.getBlockBottomMenu()) {
      this.showBar(true);
      return;
    }
    const { scrollTop, scrollHeight, clientHeight } = this.document.documentElement;
    const up = this.previousScrollHeight - scrollTop;
    this.moveUpAccumulator = up > 0 ? this.moveUpAccumulator + up : 0;
    this.showBar(
      scrollTop <= 0 ||
        scrollTop >= scrollHeight - clientHeight - MOVE_UP_MENU_THRESHOLD ||
        this.moveUpAccumulator > MOVE_UP_MENU_THRESHOLD,
    );
    this.previousScrollHeight = scrollTop;
  }

  private showBar(shown: boolean): void {
    this.hideBottomNavigation.set(!shown);
    this.activeBetSlip.set(!shown && this.betslipSelectionsNumber() > 0);
  }
}
