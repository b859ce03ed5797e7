import { NgComponentOutlet } from '@angular/common';
import { Component, ErrorHandler, Injector, effect, inject, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, NavigationEnd, NavigationError, Router, RouterOutlet } from '@angular/router';
import { distinctUntilChanged, map } from 'rxjs';
import { ToggleService } from '../../betting/betslip/toggle.service';
import { SnackContentEnum, SnackbarService } from '../../core/messages/snackbar.service';
import { FirstOdds } from '../../core/page/first-odds.service';
import { lazyCode } from '../../core/page/lazy-code';
import { NewerReleaseService } from '../../core/page/newer-release.service';
import { CONNECTION_PROBLEM } from '../../core/requests/loaded';
import { terminalHost } from '../../native/terminal-host';
import { AuthorizationService } from '../../session/authorization.service';
import { LoadingStateComponent } from '../../ui/views/loading-state.component';
import { WideFrameService } from './wide-frame.service';

/** Width of a receipt in pixels, if the printer doesn't report another width. */
const MOBILE_PRINTER_WIDTH = 500;

/**
 * The part of the app below the header. It contains the open page and the betslip, and on wide screens also the column
 * of sports.
 */
@Component({
  selector: 'main-mobile-container',
  imports: [LoadingStateComponent, NgComponentOutlet, RouterOutlet],
  template: `
    @if (frame.hasSports()) {
      <aside class="qv-sports-column" aria-label="Sporty">
        @if (sports.loaded(); as list) {
          <ng-container [ngComponentOutlet]="list" [ngComponentOutletInputs]="{ type: 'prematch', isColumn: true }" />
        }
      </aside>
    }
    <main tabindex="-1">
      <router-outlet />
      @if (unopened(); as address) {
        <loading-state [of]="failure" (retry)="router.navigateByUrl(address)" />
      }
    </main>
    <ng-container [ngComponentOutlet]="betslip.loaded()" />
  `,
  styles: `
    :host {
      display: block;
      padding-bottom: var(--qv-bottom-bar);
    }
  `,
})
export class MainMobileContainerComponent {
  protected readonly router = inject(Router);
  protected readonly failure = { state: 'failed', reason: CONNECTION_PROBLEM } as const;
  /**
   * Address of the app's first page if that page couldn't be loaded. An error message with a retry button is shown
   * instead.
   */
  protected readonly unopened = signal<string | null>(null);
  private readonly toggleService = inject(ToggleService);
  private readonly injector = inject(Injector);
  protected readonly betslip = lazyCode(() =>
    import('../../betting/betslip/screens/betslip.component').then((m) => m.BetslipComponent),
  );
  protected readonly frame = inject(WideFrameService);
  protected readonly sports = lazyCode(() =>
    import('../../offer/sports-groups-list/sports-groups-list.component').then((m) => m.SportsGroupsListComponent),
  );
  private readonly terminalImitation = lazyCode(() => import('../../shop/terminal-host/fake-terminal-api.service'));

  constructor() {
    this.followFailures();
    void inject(FirstOdds).idle.then(() => this.betslip.prepare());
    effect(() => {
      if (this.frame.hasSports()) void this.sports.show();
    });
    effect(() => {
      if (this.toggleService.betslipActive) untracked(() => void this.openBetslip());
    });
    inject(ActivatedRoute)
      .queryParamMap.pipe(
        map((params) => !!params.get('fakeApi')),
        distinctUntilChanged(),
        takeUntilDestroyed(),
      )
      .subscribe((isFake) => {
        if (isFake) void this.imitateTerminalHost();
        else terminalHost.TerminalPrinterWidth ??= () => MOBILE_PRINTER_WIDTH;
      });
  }

  /**
   * Tells the player when a page or dialog couldn't be loaded. The app tries to load the page or dialog again when the
   * player next opens it.
   */
  private followFailures(): void {
    const [snackbar, errorHandler] = [inject(SnackbarService), inject(ErrorHandler)];
    const newerRelease = inject(NewerReleaseService);
    this.router.events.pipe(takeUntilDestroyed()).subscribe(async (event) => {
      if (event instanceof NavigationEnd) this.unopened.set(null);
      if (!(event instanceof NavigationError)) return;
      errorHandler.handleError(event.error);
      const hasPage = !!this.router.lastSuccessfulNavigation();
      const isStepInHistory = this.router.currentNavigation()?.trigger === 'popstate';
      if (await newerRelease.reloadIfOutdated(event.url, isStepInHistory || !hasPage)) return;
      if (hasPage) snackbar.show({ content: SnackContentEnum.CONNECTION_PROBLEM });
      else this.unopened.set(event.url);
    });
  }

  /**
   * Loads and opens the betslip. If its code can't be loaded, the betslip counts as closed, so that the next tap tries
   * again.
   */
  private async openBetslip(): Promise<void> {
    if (!(await this.betslip.loadForTap())) this.toggleService.toggle(false);
  }

  private async imitateTerminalHost(): Promise<void> {
    const imitation = await this.terminalImitation.loadForTap();
    if (!imitation) return;
    this.injector.get(imitation.FakeTerminalApiService).initTerminalFakeApiIfNeeded();
    this.injector.get(AuthorizationService).refreshSession();
  }
}
