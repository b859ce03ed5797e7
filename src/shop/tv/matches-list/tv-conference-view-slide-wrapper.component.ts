import { Component, ElementRef, afterRenderEffect, contentChildren, input, viewChild } from '@angular/core';
import { wantsLittleMotion } from '../../../ui/views/little-motion';
import { LoopingStrip, type Pass } from '../shared/looping-strip';
import { TvMatchesGroupComponent } from './tv-matches-group.component';

const GROUP_TIME = 15_000;
const MOVE_TIME = 1000;

/**
 * Moves a column of sports up, one sport with its matches at a time. The column holds all sports twice, so that the
 * jump back to the first one isn't seen.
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
  /** Only a column that doesn't fit on the screen moves. One that fits holds each sport once and stands still. */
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
  /** Index of the sport at the column's upper edge. `upcoming` is the index of the sport that comes there next. */
  private top = 0;
  private upcoming = 0;
  private shown?: HTMLElement;
  private following?: HTMLElement;

  constructor() {
    // Sports are added and removed at any time. The sport that people are reading stays in place for the rest of its
    // time.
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
    // The sports above the visible one grow and shrink with their matches. Without a new measurement they would push
    // its title out of sight.
    afterRenderEffect(() => {
      for (const { height } of this.groups()) height();
      this.strip.remeasure(() => this.measure());
    });
  }

  private next(): Pass | undefined {
    if (!this.isMoving()) return undefined;
    // The first move skips the second sport, which could be read below the first one from the start.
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
