import { DOCUMENT, DestroyRef, inject } from '@angular/core';

/** One movement of a strip, up or to the left. `from` and `to` are distances from the strip's start, in pixels. */
export interface Pass {
  from: number;
  to: number;
  /** Pause before the movement, in milliseconds. */
  rest?: number;
  /** Duration of the movement in milliseconds. If undefined, the strip jumps to `to`. */
  time?: number;
  easing?: string;
}

/**
 * Moves a strip of content in an endless loop. `next` returns the next movement, or undefined if the strip has to stand
 * still.
 */
export class LoopingStrip {
  private readonly document = inject(DOCUMENT);
  private pass?: Pass;
  private animation?: Animation;
  private timer?: ReturnType<typeof setTimeout>;

  constructor(
    private readonly axis: 'X' | 'Y',
    private readonly element: () => HTMLElement,
    private readonly next: () => Pass | undefined,
  ) {
    const onVisibility = () => (this.document.hidden ? this.halt() : this.resume());
    this.document.addEventListener('visibilitychange', onVisibility);
    inject(DestroyRef).onDestroy(() => {
      this.document.removeEventListener('visibilitychange', onVisibility);
      this.stop();
    });
  }

  /** Cancels the current movement and starts the next one. */
  restart(): void {
    this.stop();
    this.run();
  }

  /**
   * Updates where the next movement starts and ends. Call this when the content has changed. Returns false if the strip
   * is already moving or has no next movement.
   */
  remeasure(measure: () => Pass): boolean {
    if (!this.pass || this.animation) return false;
    this.pass = measure();
    this.place(this.pass.from);
    return true;
  }

  get isMoving(): boolean {
    return !!this.pass;
  }

  /** Current distance from the strip's start, in pixels. */
  get position(): number {
    if (!this.pass) return 0;
    const { from, to } = this.pass;
    return from + (to - from) * (this.animation?.effect?.getComputedTiming().progress ?? 0);
  }

  private run(): void {
    const finished = this.animation;
    this.animation = undefined;
    this.pass = this.next();
    this.place(this.pass?.from ?? 0);
    // The finished animation holds the strip in its last position. It is cancelled after the new position has been set,
    // so that the strip doesn't flicker.
    finished?.cancel();
    if (this.pass && !this.document.hidden) this.wait(this.pass);
  }

  private wait(pass: Pass): void {
    if (pass.rest) this.timer = setTimeout(() => this.move(this.pass!), pass.rest);
    else this.move(pass);
  }

  private move({ from, to, time, easing }: Pass): void {
    this.timer = undefined;
    if (!time) {
      this.run();
      return;
    }
    const frames = [from, to].map((distance) => ({ transform: this.shift(distance) }));
    this.animation = this.element().animate(frames, { duration: time, easing, fill: 'forwards' });
    this.animation.onfinish = () => this.run();
  }

  private place(distance: number): void {
    this.element().style.transform = this.shift(distance);
  }

  private shift(distance: number): string {
    return `translate${this.axis}(${-distance}px)`;
  }

  private halt(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
    this.animation?.pause();
  }

  private resume(): void {
    if (this.animation) this.animation.play();
    else if (this.pass && !this.timer) this.wait(this.pass);
  }

  private stop(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
    this.animation?.cancel();
    this.animation = undefined;
    this.pass = undefined;
  }
}
