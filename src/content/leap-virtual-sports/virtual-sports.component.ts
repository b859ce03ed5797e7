/*
 * Opens the virtual game of a route in an iframe and closes it when the page goes away. Route data
 * goes to LeapService, which answers through streams: an address creates the iframe, and the size
 * and fullscreen streams shape it. A tap on the game's back button arrives as a window message,
 * which closes the game and leads one route up.
 */
import { Component, DOCUMENT, DestroyRef, type ElementRef, effect, inject, viewChild } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';
import { fromEvent, map } from 'rxjs';
import { TapShieldService } from '../../core/page/tap-shield.service';
import { SafeUrlPipe } from '../../ui/pipes/safe-url.pipe';
import { GuestFrameDirective } from '../../ui/views/guest-frame.directive';
import { LoadingStateComponent } from '../../ui/views/loading-state.component';
import { keepBottomMenu } from '../page/page-holds';
import { LeapService, type VirtualSportData } from './leap.service';

/** Message that a game posts when the player taps its back button. */
interface LeapBackButtonMessage {
  action: 'CLICK';
  target: 'LOGO-BACKBUTTON';
}
/**
 * Message data can have any type. Null, undefined and plain strings give false here instead of an
 * error.
 */
const isBackButton = (data: unknown): data is LeapBackButtonMessage => {
  const message = data as Partial<LeapBackButtonMessage> | null;
  return message?.action === 'CLICK' && message.target === 'LOGO-BACKBUTTON';
};

const PAGE_CLASS = 'fullscreen-virtual';

/** Shows the virtual game of the current route in an iframe. */
@Component({
  selector: 'virtual-sports',
  imports: [GuestFrameDirective, LoadingStateComponent, SafeUrlPipe],
  template: `
    <!-- Creates a new iframe each time a game opens, even if the address hasn't changed. -->
    @for (game of games(); track game.turn) {
      <iframe
        #frame
        appGuestFrame="game"
        id="master-iframe"
        class="mobile"
        scrolling="yes"
        title="Sporty wirtualne"
        [class.fullscreen]="fullscreen()"
        [style.height.px]="height()"
        [style.width.px]="width()"
        [src]="game.address | safeUrl"
      ></iframe>
    }
    @if (leapService.progress(); as progress) {
      <loading-state [of]="progress" [isEmpty]="progress.state !== 'ready'" (retry)="open()" />
    }
  `,
  styles: `
    iframe {
      display: block;
      width: 100%;
      border: 0;
    }
    /* The game covers the header, the menus and the bottom bar, but not the keypad, dialogs and messages. */
    .fullscreen {
      position: fixed;
      z-index: var(--qv-z-menu);
      inset: 0;
      background: var(--qv-night);
    }
    ::ng-deep body.fullscreen-virtual {
      overflow: hidden;
    }
  `,
})
export class VirtualSportsComponent {
  protected readonly leapService = inject(LeapService);
  private readonly router = inject(Router);
  private readonly route = inject(ActivatedRoute);
  private readonly frame = viewChild<ElementRef<HTMLIFrameElement>>('frame');

  protected readonly games = toSignal(
    this.leapService.iframe.pipe(map((address, turn) => (address ? [{ address, turn }] : []))),
    {
      requireSync: true,
    },
  );
  protected readonly height = toSignal(this.leapService.height);
  protected readonly width = toSignal(this.leapService.width);
  protected readonly fullscreen = toSignal(this.leapService.fullscreen);

  constructor() {
    const { body, defaultView } = inject(DOCUMENT);
    keepBottomMenu();
    // Route data is emitted on subscription and again when the router reuses this component with
    // new data, so both cases open a game.
    this.route.data.pipe(takeUntilDestroyed()).subscribe(() => this.open());
    fromEvent<MessageEvent>(defaultView!, 'message')
      .pipe(takeUntilDestroyed())
      .subscribe(({ source, data }) => {
        const frame = this.frame()?.nativeElement.contentWindow;
        // Other windows can post messages here too, so the sender must be the current iframe.
        // `source` and `contentWindow` can both be null, and without the first test they would
        // count as equal.
        if (frame && source === frame && isBackButton(data)) this.leave();
      });
    const tapShield = inject(TapShieldService);
    // While a game fills the screen, the page below it can't be scrolled and keeps its position.
    effect((onClose) => {
      if (!this.fullscreen() || !this.games().length) return;
      body.classList.add(PAGE_CLASS);
      // The second tap of a double tap must not hit the game when it opens, or the app's menu when the game closes.
      tapShield.raise();
      // Runs before the effect runs again and when the component is destroyed, so the class
      // doesn't stay on the body after the page is left.
      onClose(() => {
        body.classList.remove(PAGE_CLASS);
        tapShield.raise();
      });
    });
    // Covers the ways out that don't go through `leave()`, such as the browser's back button.
    // After `leave()`, it calls `closeGame` a second time.
    inject(DestroyRef).onDestroy(() => this.leapService.closeGame());
  }

  protected open(): void {
    void this.leapService.updateLeap(this.route.snapshot.data as VirtualSportData);
  }

  /**
   * `replaceUrl` overwrites the game's entry in the history, so going back doesn't open the game
   * again.
   */
  private leave(): void {
    this.leapService.closeGame();
    void this.router.navigate(['../'], { relativeTo: this.route, replaceUrl: true });
  }
}
