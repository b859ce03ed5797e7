import { Component, ElementRef, afterRenderEffect, contentChildren, input, viewChild } from '@angular/core';
import { LoopingStrip, type Pass, wantsLittleMotion } from '../tv-shared/looping-strip';
import { TvMatchesGroupComponent } from './tv-matches-group.component';

const GROUP_TIME = 15_000;
const MOVE_TIME = 1000;

/**
 * Moves a column of groups up, one group at a time. The column holds all groups twice, so that the jump back to the
 * first ones isn't seen.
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
  /** A column that fits has its groups once and stands. */
  readonly isMoving = input(false);
  private readonly content = viewChild.required<ElementRef<HTMLElement>>('content');
  private readonly blocks = contentChildren(TvMatchesGroupComponent, {
    descendants: true,
    read: ElementRef<HTMLElement>,
  });
  private readonly strip = new LoopingStrip(
    'Y',
    () => this.content().nativeElement,
    () => this.next(),
  );
  private index = -1;

  constructor() {
    // Sports come and go.
    afterRenderEffect(() => {
      this.blocks();
      this.isMoving();
      this.index = -1;
      this.strip.restart();
    });
  }

  /** Groups grow and shrink with their matches, so they are measured anew each time. */
  private next(): Pass | undefined {
    if (!this.isMoving()) return undefined;
    const heights = this.blocks().map(({ nativeElement }) => nativeElement.offsetHeight);
    const count = heights.length / 2;
    const isFirst = this.index < 0;
    this.index = (this.index + 1) % count;
    const offset = (last: number) => heights.slice(0, last + 1).reduce((sum, height) => sum + height, 0);
    return {
      from: isFirst ? 0 : offset(this.index),
      to: offset(this.index + 1),
      rest: GROUP_TIME,
      time: wantsLittleMotion() ? 0 : MOVE_TIME,
      easing: 'ease-out',
    };
  }
}
