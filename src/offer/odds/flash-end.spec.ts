/*
 * Steps fake time through the life of an odds mark. `addButton` puts a marked button into the page
 * and starts the shared timer.
 */
import { TestBed } from '@angular/core/testing';
import { FlashEnd } from './flash-end';

describe('FlashEnd', () => {
  beforeEach(() => vi.useFakeTimers());
  afterEach(() => {
    vi.useRealTimers();
    document.body.replaceChildren();
  });

  const addButton = (mark: string) => {
    const button = document.createElement('button');
    button.className = `qv-odds ${mark}`;
    document.body.append(button);
    TestBed.inject(FlashEnd).expectMarks();
    return button;
  };

  it('shows a mark, then fades and removes it', () => {
    const button = addButton('is-increased');
    // Checks run every 500 ms. The fifth, at 2500 ms, starts the fade, and the sixth, at 3000 ms,
    // removes the mark.
    vi.advanceTimersByTime(2400);
    expect(button.className).toBe('qv-odds is-increased');
    vi.advanceTimersByTime(200);
    expect(button.className).toBe('qv-odds is-increased rise-fades');
    vi.advanceTimersByTime(500);
    expect(button.className).toBe('qv-odds');
    expect(vi.getTimerCount()).toBe(0);
  });

  it('shows a mark for the full time again when it changes direction', () => {
    const button = addButton('is-increased');
    vi.advanceTimersByTime(2600);
    button.classList.replace('is-increased', 'is-decreased');
    // The check at 3000 ms sees the new direction and counts from 1 again, so 4900 ms is still
    // before the fifth check.
    vi.advanceTimersByTime(2300);
    expect(button.className).toBe('qv-odds is-decreased');
  });

  it('removes marks without fading while odds change everywhere', () => {
    const button = addButton('is-increased');
    vi.advanceTimersByTime(1100);
    // At 2500 ms these 30 newer marks exceed the limit of 8, so the old one gets no fade class.
    for (let i = 0; i < 30; i++) addButton('is-decreased');
    vi.advanceTimersByTime(1500);
    expect(button.className).toBe('qv-odds is-increased');
    vi.advanceTimersByTime(500);
    expect(button.className).toBe('qv-odds');
  });
});
