import { DestroyRef, Directive, ElementRef, inject, output } from '@angular/core';

const SHORTEST_SWIPE = 30;

/** Detects swipes to the left and to the right. Swipes up and down scroll the page as usual. */
@Directive({
  selector: '[swipeLeft], [swipeRight]',
  host: {
    '[style.touch-action]': '"pan-y"',
    '(pointerdown)': 'start = $event',
    '(dragstart)': '$event.preventDefault()',
  },
})
export class SwipeDirective {
  readonly swipeLeft = output<void>();
  readonly swipeRight = output<void>();
  protected start?: PointerEvent;
  private hasSwiped = false;
  private readonly element: HTMLElement = inject(ElementRef).nativeElement;

  constructor() {
    const { element } = this;
    const ended = new AbortController();
    const { signal } = ended;
    // Listens on the whole document, because the finger may leave the element during the swipe.
    document.addEventListener('pointerup', (end) => this.finish(end), { signal });
    document.addEventListener('pointercancel', () => (this.start = undefined), { signal });
    const swallow = (event: Event) => {
      if (!this.hasSwiped) return;
      this.hasSwiped = false;
      event.preventDefault();
      event.stopPropagation();
    };
    element.addEventListener('click', swallow, { signal, capture: true });
    inject(DestroyRef).onDestroy(() => ended.abort());
  }

  private finish({ clientX, clientY, pointerType }: PointerEvent): void {
    if (!this.start) return;
    const [x, y] = [clientX - this.start.clientX, clientY - this.start.clientY];
    this.start = undefined;
    const isMarking = pointerType === 'mouse' && this.hasMarkedText();
    this.hasSwiped = !isMarking && Math.abs(x) > SHORTEST_SWIPE && Math.abs(x) > Math.abs(y);
    if (!this.hasSwiped) return;
    (x < 0 ? this.swipeLeft : this.swipeRight).emit();
    // A swipe with the mouse ends with a click, which must be ignored. So `hasSwiped` is only reset after that click.
    setTimeout(() => (this.hasSwiped = false));
  }

  private hasMarkedText(): boolean {
    const marked = getSelection();
    return !!marked?.toString().trim() && this.element.contains(marked.anchorNode);
  }
}
