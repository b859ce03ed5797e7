import { Component, type ElementRef, afterRenderEffect, input, viewChild } from '@angular/core';
import { wantsLittleMotion } from '../../../ui/views/little-motion';
import { LoopingStrip, type Pass } from './looping-strip';
import { MATCH_ITEM_CSS_HEIGHT } from './sizes';

const PAGE_TIME = 6000;
const MOVE_TIME = 1000;

/**
 * Shows rows of equal height, page by page. The content must repeat the first page at the end, to hide the jump back to
 * the start.
 */
@Component({
  selector: '[tv-slide-wrapper]',
  template: `<div #content><ng-content /></div>`,
  host: { '[style.height.px]': 'numberOfElementsPerSlide() * rowHeight' },
  styles: `
    :host {
      display: block;
      overflow: hidden;
    }
    div {
      will-change: transform;
    }
  `,
})
export class TvSlideWrapperComponent {
  readonly numberOfElementsPerSlide = input.required<number>();
  /** Number of matches, not counting the repeated rows at the end. */
  readonly matchesCount = input.required<number>();

  protected readonly rowHeight = MATCH_ITEM_CSS_HEIGHT;
  private readonly content = viewChild.required<ElementRef<HTMLElement>>('content');
  private readonly strip = new LoopingStrip(
    'Y',
    () => this.content().nativeElement,
    () => this.next(),
  );
  private slideIndex = -1;

  constructor() {
    afterRenderEffect(() => {
      this.numberOfElementsPerSlide();
      this.matchesCount();
      this.slideIndex = -1;
      this.strip.restart();
    });
  }

  private next(): Pass | undefined {
    const slidesCount = Math.ceil(this.matchesCount() / this.numberOfElementsPerSlide());
    if (!slidesCount) return undefined;
    this.slideIndex = (this.slideIndex + 1) % slidesCount;
    const slideHeight = this.numberOfElementsPerSlide() * MATCH_ITEM_CSS_HEIGHT;
    return {
      from: this.slideIndex * slideHeight,
      to: (this.slideIndex + 1) * slideHeight,
      rest: PAGE_TIME,
      time: wantsLittleMotion() ? 0 : MOVE_TIME,
      easing: 'ease-out',
    };
  }
}
