/*
 * Runs the pager in a small host component, with fake timers and a replaced `animate`. The
 * replacement notes the start and end of each movement and keeps the `onfinish` handler, so the
 * test decides when a movement ends and the next pause begins.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { TvSlideWrapperComponent } from './tv-slide-wrapper.component';

@Component({
  imports: [TvSlideWrapperComponent],
  template: `<div tv-slide-wrapper [numberOfElementsPerSlide]="3" [matchesCount]="count()"></div>`,
})
class PagerUserComponent {
  readonly count = signal(5);
}

it('the pager turns page after page, pauses while hidden, and starts again when the number of rows changes', async () => {
  vi.useFakeTimers();
  const moves: string[] = [];
  let finish: () => void = () => undefined;
  Element.prototype.animate = vi.fn((frames: unknown) => {
    moves.push((frames as { transform: string }[]).map(({ transform }) => transform.match(/-?\d+/)![0]).join(' to '));
    return {
      cancel: () => undefined,
      set onfinish(react: () => void) {
        finish = react;
      },
    } as unknown as Animation;
  });
  const fixture = TestBed.createComponent(PagerUserComponent);
  const move = () => {
    vi.advanceTimersByTime(6000);
    finish();
  };
  fixture.detectChanges();
  vi.advanceTimersByTime(5999);
  expect(moves).toEqual([]);
  move();
  move();
  move();
  // Five matches at three per page make ceil(5 / 3) = 2 pages, so the third movement starts at the
  // top again. A page of three rows is 255 pixels high.
  expect(moves).toEqual(['0 to -255', '-255 to -510', '0 to -255']);

  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  document.dispatchEvent(new Event('visibilitychange'));
  vi.advanceTimersByTime(60_000);
  expect(moves).toHaveLength(3);
  hidden.mockReturnValue(false);
  document.dispatchEvent(new Event('visibilitychange'));
  // The new count resets the page index. Without that, the next movement would be "-255 to -510".
  fixture.componentInstance.count.set(7);
  fixture.detectChanges();
  vi.advanceTimersByTime(6000);
  expect(moves.slice(3)).toEqual(['0 to -255']);
  vi.useRealTimers();
});
