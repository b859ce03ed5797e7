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
 * Shows one of several slides: the one with this `label`, or else the one at this `position`. A swipe only emits the
 * new label and position, so the parent component has to update these inputs.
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
  /** Position of the visible slide; -1 if there are no slides. */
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

/** One slide. Its content is an `<ng-template>`, which is rendered only while the slide is visible. */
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
