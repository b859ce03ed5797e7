import { Component, ElementRef, afterRenderEffect, contentChildren, input, viewChild } from '@angular/core';
import { wantsLittleMotion } from '../../../ui/views/little-motion';
import { LoopingStrip, type Pass } from '../shared/looping-strip';
import { TvMatchesGroupComponent } from './tv-matches-group.component';

const GROUP_TIME = 15_000;
const MOVE_TIME = 1000;

/**
 * Scrolls a column of sports, one sport at a time. The column contains all sports twice, to hide the jump back to the
 * start.
 */
@Component({
  selector: '[tv-conference-view-slide-wrapper]',
  template: `<div #content><ng-content /></div>`,
  styles: `
    :host {
      display: block;
      height: 100%;
      overflow: hidden;
    }
    div {
      will-change: transform;
    }
  `,
})
export class TvConferenceViewSlideWrapperComponent {
  /** Whether the column scrolls, because its sports don't fit on the screen. */
  readonly isMoving = input(false);
  private readonly content = viewChild.required<ElementRef<HTMLElement>>('content');
  private readonly blocks = contentChildren(TvMatchesGroupComponent, {
    descendants: true,
    read: ElementRef<HTMLElement>,
  });
  private readonly groups = contentChildren(TvMatchesGroupComponent, { descendants: true });
  private readonly strip = new LoopingStrip(
    'Y',
    () => this.content().nativeElement,
    () => this.next(),
  );
  /** Index of the sport at the top of the screen. `upcoming` is the index of the next sport there. */
  private top = 0;
  private upcoming = 0;
  private shown?: HTMLElement;
  private following?: HTMLElement;

  constructor() {
    // Sports may be added or removed at any time. The visible sport must stay in place until its time is over.
    afterRenderEffect(() => {
      const blocks = this.blocks().map(({ nativeElement }) => nativeElement);
      const placeOf = (block?: HTMLElement) => blocks.findIndex((one) => one === block);
      if (!this.isMoving()) this.shown = this.following = undefined;
      const place = placeOf(this.shown);
      if (place >= 0) {
        this.upcoming += place - this.top;
        this.top = place;
        if (this.strip.remeasure(() => this.measure())) return;
      }
      this.upcoming = Math.max(0, placeOf(this.following));
      this.strip.restart();
    });
    // Keeps the visible sport in place when the sports above it get more or fewer matches.
    afterRenderEffect(() => {
      for (const { height } of this.groups()) height();
      this.strip.remeasure(() => this.measure());
    });
  }

  private next(): Pass | undefined {
    if (!this.isMoving()) return undefined;
    // The first scroll skips the second sport, because it was usually already visible below the first sport. Every
    // later scroll moves by one sport.
    const step = this.shown ? 1 : 2;
    this.top = this.upcoming % (this.blocks().length / 2);
    this.upcoming = this.top + step;
    const groups = this.groups();
    const below = (this.upcoming + 1) % (groups.length / 2);
    for (const place of [below, below + groups.length / 2]) groups[place]?.refreshColumns();
    return this.measure();
  }

  private measure(): Pass {
    const blocks = this.blocks().map(({ nativeElement }) => nativeElement);
    [this.shown, this.following] = [blocks[this.top], blocks[this.upcoming]];
    const heights = blocks.map(({ offsetHeight }) => offsetHeight);
    const offset = (count: number) => heights.slice(0, count).reduce((sum, height) => sum + height, 0);
    return {
      from: offset(this.top),
      to: offset(this.upcoming),
      rest: GROUP_TIME,
      time: wantsLittleMotion() ? 0 : MOVE_TIME,
      easing: 'ease-out',
    };
  }
}
