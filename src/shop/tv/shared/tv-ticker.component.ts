import { NgTemplateOutlet } from '@angular/common';
import { Component, type ElementRef, type TemplateRef, effect, input, untracked, viewChild } from '@angular/core';
import { wantsLittleMotion } from '../../../ui/views/little-motion';
import { LoopingStrip, type Pass } from './looping-strip';

/** Pixels per second. */
const SLIDE_SPEED = 100;
/** Milliseconds per item on devices with reduced motion, where the ticker jumps from item to item. */
const ITEM_TIME = 5000;
/**
 * If there are more items than this, they don't fit on the screen. They are then rendered twice, so that the loop has
 * no gap.
 */
const MOST_SINGLE_ITEMS = 3;

export interface TickerItem {
  readonly key: string | number;
}

/**
 * A line of items of equal width. If the line is too long for the screen, it scrolls to the left in an endless loop.
 */
@Component({
  selector: 'tv-ticker',
  imports: [NgTemplateOutlet],
  template: `
    <div #strip class="strip">
      <div #first class="items">
        @for (item of items(); track item.key) {
          <ng-container [ngTemplateOutlet]="itemView()" [ngTemplateOutletContext]="{ $implicit: item }" />
        }
      </div>
      @if (items().length > mostSingleItems) {
        <div class="items" aria-hidden="true">
          @for (item of items(); track item.key) {
            <ng-container [ngTemplateOutlet]="itemView()" [ngTemplateOutletContext]="{ $implicit: item }" />
          }
        </div>
      }
    </div>
  `,
  styles: `
    :host {
      display: block;
      overflow: hidden;
    }
    .strip {
      display: flex;
      width: max-content;
      height: 100%;
      will-change: transform;
    }
    .items {
      display: flex;
    }
  `,
})
export class TvTickerComponent<Item extends TickerItem> {
  readonly items = input.required<readonly Item[]>();
  readonly itemView = input.required<TemplateRef<{ $implicit: Item }>>();

  protected readonly mostSingleItems = MOST_SINGLE_ITEMS;
  private readonly strip = viewChild<ElementRef<HTMLElement>>('strip');
  private readonly first = viewChild<ElementRef<HTMLElement>>('first');
  private readonly motion = new LoopingStrip(
    'X',
    () => this.strip()!.nativeElement,
    () => this.next(),
  );
  private leading = -1;

  constructor() {
    // The line is measured before the new items are rendered. So a line that has just become too long starts to scroll
    // only after the next change.
    effect(() => {
      this.items();
      untracked(() => {
        if (this.strip() && !this.motion.isMoving) this.motion.restart();
      });
    });
  }

  /** Index of the last item that has scrolled off the screen. Undefined while the ticker is at its start. */
  placeLeft(): number | undefined {
    const [position, width] = [this.motion.position, this.itemWidth];
    if (position <= 0 || !width) return undefined;
    const atEdge = Math.ceil(position / width) - 1;
    return atEdge > 0 ? atEdge - 1 : this.items().length - 1;
  }

  private next(): Pass | undefined {
    const first = this.first()!.nativeElement;
    const width = first.offsetWidth;
    if (width <= first.parentElement!.parentElement!.clientWidth) return undefined;
    if (!wantsLittleMotion()) return { from: 0, to: width, time: (width / SLIDE_SPEED) * 1000 };
    this.leading = (this.leading + 1) % first.childElementCount;
    const from = this.leading * this.itemWidth;
    return { from, to: from, rest: ITEM_TIME };
  }

  private get itemWidth(): number {
    return (this.first()?.nativeElement.firstElementChild as HTMLElement | null)?.offsetWidth ?? 0;
  }
}
