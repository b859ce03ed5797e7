import { NgTemplateOutlet } from '@angular/common';
import {
  Component,
  TemplateRef,
  computed,
  contentChild,
  contentChildren,
  forwardRef,
  inject,
  input,
  output,
} from '@angular/core';
import { SwipeDirective } from '../views/swipe.directive';

/**
 * A row of slides of which one is shown: the one with the given label, or else at the given position. A swipe only
 * emits the new position and label. The slide changes when the parent component updates the inputs.
 */
@Component({
  selector: 'slider',
  imports: [SwipeDirective],
  template: `<div (swipeLeft)="move(1)" (swipeRight)="move(-1)"><ng-content /></div>`,
  styles: `
    :host {
      display: block;
    }
  `,
})
export class SliderComponent {
  readonly position = input(0);
  readonly label = input<string>();
  readonly positionChange = output<number>();
  readonly labelChange = output<string>();

  private readonly slides = contentChildren<SlideComponent>(forwardRef(() => SlideComponent));
  /** Position of the shown slide; -1 while there are none. */
  private readonly shownAt = computed(() => {
    const slides = this.slides();
    const label = this.label();
    const labelled = label ? slides.findIndex((slide) => slide.label() === label) : -1;
    return labelled >= 0 ? labelled : Math.min(Math.max(this.position(), 0), slides.length - 1);
  });
  readonly shown = computed(() => this.slides()[this.shownAt()]);

  protected move(step: number): void {
    const target = this.shownAt() + step;
    const slide = this.slides()[target];
    if (!slide) return;
    this.positionChange.emit(target);
    const label = slide.label();
    if (label) this.labelChange.emit(label);
  }
}

/** A page of the slider. Its content, given as a template, exists only while the slide is shown. */
@Component({
  selector: 'slide',
  imports: [NgTemplateOutlet],
  template: `@if (visible()) {
    <ng-container [ngTemplateOutlet]="content()" />
  }`,
})
export class SlideComponent {
  readonly label = input<string>();
  protected readonly content = contentChild.required(TemplateRef);
  private readonly slider = inject(SliderComponent);
  protected readonly visible = computed(() => this.slider.shown() === this);
}
