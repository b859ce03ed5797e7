import { Component, DestroyRef, ElementRef, HostAttributeToken, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { map, repeat, retry } from 'rxjs';
import { config } from '../../environments/config';
import { environment } from '../../environments/environment';
import { CmsService } from '../../core/content/cms.service';
import type { Slide } from '../../core/content/documents';
import { RedirectUrlService } from '../../core/page/redirect-url.service';
import { backoff } from '../../core/requests/backoff';
import { AppType } from '../../records/app.enums';
import { HtmlPipe } from '../../ui/pipes/html.pipe';
import { wantsLittleMotion } from '../../ui/views/little-motion';
import { SwipeDirective } from '../../ui/views/swipe.directive';
import { slideTarget } from './slide-target';
import { readSlider } from './slider-document';
import { TapOnceDirective } from '../../ui/views/tap-once.directive';

/**
 * Milliseconds between a jump without animation and the next animated movement. The browser has to render a frame in
 * between.
 */
const ANIMATION_CLASS_DELAY = 20;
/** Shop displays run for weeks, so they reload the slides every hour. */
const READ_AGAIN_TIME = 60 * 60_000;
const RETRY_TIME = 60_000;
/** The retries together take about a minute. */
const RETRIES = 5;

/** The operator's slides in an endless loop, moved by swipes and by a timer. */
@Component({
  selector: 'carousel',
  imports: [HtmlPipe, SwipeDirective, TapOnceDirective],
  host: {
    '[hidden]': 'hidden()',
    '(focusin)': 'hold()',
    '(pointerenter)': 'hold()',
    '(pointerdown)': 'hold()',
  },
  templateUrl: './carousel.component.html',
  styleUrl: './carousel.component.css',
})
export class CarouselComponent {
  private readonly router = inject(Router);
  private readonly redirect = inject(RedirectUrlService);
  private readonly slideMovement =
    !inject<ElementRef<HTMLElement>>(ElementRef).nativeElement.dataset['disableSlideMovement'];

  /**
   * Whether the carousel is on a shop's display screen. There it is shown on every page, and its slides aren't links,
   * because nobody operates the screen.
   */
  private readonly onDisplay = inject(new HostAttributeToken('shop-display'), { optional: true }) !== null;

  protected readonly slides = signal<Slide[] | undefined>(undefined);
  /**
   * The slides, with a copy of the last one at the start and a copy of the first one at the end, so that the carousel
   * can move endlessly.
   */
  protected readonly frames = computed(() => {
    const slides = this.slides() ?? [];
    return slides.length ? [slides.at(-1)!, ...slides, slides[0]!] : [];
  });
  /**
   * The visible slide's index in `frames`. The first slide has index 1, because a copy of the last one comes before it.
   */
  protected readonly position = signal(1);
  protected readonly isAnimated = signal(false);
  protected readonly shift = computed(() => (this.slideMovement ? `translateX(${-this.position() * 100}%)` : null));
  protected readonly hidden = toSignal(
    this.router.events.pipe(
      map(
        () =>
          !this.onDisplay &&
          environment.carouselMainPageOnly &&
          this.router.url.split(/[?#]/)[0]?.split('/').length !== 2,
      ),
    ),
    { initialValue: false },
  );

  /** Whether somebody has pointed at the slides or focused one. After that, the slides no longer move by themselves. */
  private isHeld = false;
  private transitionEnd = true;
  private time?: number;
  private autoplay?: ReturnType<typeof setTimeout>;
  private animation?: ReturnType<typeof setTimeout>;

  constructor() {
    const slider = inject(CmsService).getSlider();
    const kept = slider.pipe(retry({ delay: RETRY_TIME }), repeat({ delay: READ_AGAIN_TIME }));
    // The carousel's space stays reserved during the retries. Otherwise, slides that load late would push the odds away
    // from the player's thumb.
    const wanted = slider.pipe(retry({ count: RETRIES, delay: (_, attempt) => backoff(attempt) }));
    (this.onDisplay ? kept : wanted).pipe(takeUntilDestroyed()).subscribe({
      next: (document) => {
        const { slides, time } = readSlider(document);
        this.slides.set(slides);
        this.time = time;
        // If the slide shown no longer exists, the carousel jumps to the first one without animation.
        this.isAnimated.set(false);
        this.wrap();
        this.animateSoon();
        this.restartAutoplay();
      },
      error: () => this.slides.set([]),
    });
    inject(DestroyRef).onDestroy(() => {
      clearTimeout(this.autoplay);
      clearTimeout(this.animation);
    });
  }

  protected hold(): void {
    if (this.onDisplay) return;
    this.isHeld = true;
    clearTimeout(this.autoplay);
  }

  protected navNext(): void {
    this.change(1);
  }

  protected navPrev(): void {
    this.change(-1);
  }

  /**
   * Keeps the loop endless: after moving to the copy of the first or last slide, the carousel jumps to the slide
   * itself. The two look the same, so nobody notices.
   */
  protected onTransitionEnd({ target, currentTarget }: Event): void {
    if (target !== currentTarget) return;
    this.wrap();
    this.isAnimated.set(false);
    this.restartAutoplay();
    this.animateSoon();
  }

  protected open(event: Event, slide: Slide): void {
    event.preventDefault();
    event.stopPropagation();
    if (this.onDisplay) return;
    const target = slideTarget(slide.href, environment.gatewaysUrl.cms);
    if (!target) return;
    if ('route' in target) void this.router.navigateByUrl(target.route);
    // Terminals don't open external pages, because customers couldn't get back to the app.
    else if (config.app !== AppType.terminal) this.redirect.redirectUrl(target.url);
  }

  private change(step: number): void {
    if (!this.transitionEnd || !this.frames().length) return;
    // This call keeps the carousel from moving past its last slide. The `transitionend` event also triggers `wrap()`,
    // but the browser sends no such event if the carousel is hidden or moves without animation.
    this.wrap();
    this.position.update((position) => position + step);
    if (this.slideMovement) this.transitionEnd = false;
    else this.wrap();
    this.restartAutoplay();
  }

  private wrap(): void {
    const count = this.slides()?.length ?? 0;
    this.position.update((position) => (position === 0 ? count : position > count ? 1 : position));
  }

  private animateSoon(): void {
    clearTimeout(this.animation);
    this.animation = setTimeout(() => {
      this.isAnimated.set(!(this.onDisplay && wantsLittleMotion()));
      this.transitionEnd = true;
    }, ANIMATION_CLASS_DELAY);
  }

  private restartAutoplay(): void {
    clearTimeout(this.autoplay);
    // With reduced motion, players change the slides by swiping. Nobody can swipe on a shop's display screen, so the
    // slides there still change by themselves.
    if (!this.time || this.isHeld || (!this.onDisplay && wantsLittleMotion())) return;
    this.autoplay = setTimeout(() => {
      this.transitionEnd = true;
      this.navNext();
    }, this.time);
  }
}
