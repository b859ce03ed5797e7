import { DestroyRef, ElementRef, Injector, afterNextRender, inject } from '@angular/core';
import { TapShieldService } from '../../core/page/tap-shield.service';

/** Between the places that are compared, in pixels: less than a row's height. */
const STEP = 50;

/**
 * For lists whose rows come and go by themselves. Call the function that comes back before the list is drawn anew: when
 * a row has gone from under a finger that may be on its way down, the tap doesn't reach the row that stands there now.
 */
export function guardMovingRows(rows: string): () => void {
  const host: HTMLElement = inject(ElementRef).nativeElement;
  const tapShield = inject(TapShieldService);
  const injector = inject(Injector);
  const destroyRef = inject(DestroyRef);
  let before: (Element | null | undefined)[] | undefined;

  /** Only what a tap would reach: the list may lie below the betslip. */
  const rowsInSight = () => {
    const { left, width, top, bottom } = host.getBoundingClientRect();
    const places: number[] = [];
    for (let y = Math.max(top, 0) + 1; y < Math.min(bottom, innerHeight); y += STEP) places.push(y);
    return places.map((y) =>
      document
        .elementsFromPoint(left + width / 2, y)
        .find((element) => !tapShield.is(element))
        ?.closest(rows),
    );
  };

  return () => {
    if (before || destroyRef.destroyed) return;
    before = rowsInSight();
    const compare = () => {
      const now = rowsInSight();
      if (before?.some((row, place) => row && row !== now[place])) tapShield.raise();
      before = undefined;
    };
    afterNextRender({ read: compare }, { injector });
  };
}
