import { NgTemplateOutlet } from '@angular/common';
import { Component, type ElementRef, type TemplateRef, effect, input, untracked, viewChild } from '@angular/core';
import { wantsLittleMotion } from '../../../ui/views/little-motion';
import { LoopingStrip, type Pass } from './looping-strip';

/** Pixels a second. */
const SLIDE_SPEED = 100;
/** Milliseconds until the line moves on by one item, on devices that are set to reduced motion. */
const ITEM_TIME = 5000;
/** More items than this are wider than a screen, and are drawn twice so that the strip shows no gap. */
const MOST_SINGLE_ITEMS = 3;

export interface TickerItem {
  readonly key: string | number;
}

/** A line of items of equal width. Once it is wider than its window, it runs to the left in an endless loop. */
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
    // The line's width is measured before its new items are rendered. If only those items make it too long for the
    // window, it starts to move at the next change.
    effect(() => {
      this.items();
      untracked(() => {
        if (this.strip() && !this.motion.isMoving) this.motion.restart();
      });
    });
  }

  /**
   * Index of the item that has just left the window on the left, or undefined while the strip is at its start. At the
   * beginning of a new round that is the last item, which left at the end of the round before.
   */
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
