import { Component, type ElementRef, afterRenderEffect, input, viewChild } from '@angular/core';
import { wantsLittleMotion } from '../../../ui/views/little-motion';
import { LoopingStrip, type Pass } from './looping-strip';
import { MATCH_ITEM_CSS_HEIGHT } from './sizes';

const PAGE_TIME = 6000;
const MOVE_TIME = 1000;

/**
 * Shows rows of one height page by page. The list must repeat its first page behind the last one, so that the jump back
 * isn't seen.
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
  /** Number of matches, without the rows that are repeated at the strip's end. */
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
