import { Component, ElementRef, afterRenderEffect, inject, input, viewChild } from '@angular/core';
import { wantsLittleMotion } from '../../../ui/views/little-motion';
import { LoopingStrip, type Pass } from '../../tv/shared/looping-strip';

const REST_TIME = 3000;
/** Pixels per second. */
const SCROLL_SPEED = 40;

/**
 * Scrolls content that is higher than its container. It scrolls slowly to the end, pauses, and starts again from the
 * top.
 */
@Component({
  selector: '[autoscroll]',
  template: `<div #content><ng-content /></div>`,
  styles: `
    :host {
      overflow: hidden;
    }
  `,
})
export class AutoscrollComponent {
  /**
   * The data that the content shows, such as a coupon. The component doesn't use the data itself, but checks after each
   * change whether the content still fits on the screen.
   */
  readonly autoscroll = input.required<unknown>();
  readonly isAutoscrolled = input(true);

  private readonly window = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly content = viewChild.required<ElementRef<HTMLElement>>('content');
  private readonly strip = new LoopingStrip(
    'Y',
    () => this.content().nativeElement,
    () => this.next(),
  );
  private place = 0;

  constructor() {
    afterRenderEffect(() => {
      this.autoscroll();
      const { isMoving, position } = this.strip;
      const isKept = this.isAutoscrolled() && isMoving;
      if (isKept && position <= this.end) return;
      this.place = isKept ? position : 0;
      this.strip.restart();
    });
  }

  private get end(): number {
    return this.content().nativeElement.offsetHeight - this.window.clientHeight;
  }

  private next(): Pass | undefined {
    const height = this.window.clientHeight;
    const { end } = this;
    if (!this.isAutoscrolled() || end <= 0) return undefined;
    const from = Math.min(this.place, end);
    if (from === end) {
      this.place = 0;
      return { from, to: from, rest: REST_TIME };
    }
    this.place = wantsLittleMotion() ? Math.min(from + height, end) : end;
    const time = wantsLittleMotion() ? 0 : ((end - from) / SCROLL_SPEED) * 1000;
    return { from, to: this.place, rest: REST_TIME, time };
  }
}
