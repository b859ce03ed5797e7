import { TestBed } from '@angular/core/testing';
import { WebVisibilityService } from './web-visibility.service';

it('tells of a pause once the page has been hidden for five minutes, and of its end when it is shown', () => {
  vi.useFakeTimers();
  const visibility = TestBed.inject(WebVisibilityService);
  const told: boolean[] = [];
  visibility.activityChange().subscribe((isActive) => told.push(isActive));
  const show = (isShown: boolean, minutes: number) => {
    vi.spyOn(document, 'hidden', 'get').mockReturnValue(!isShown);
    document.dispatchEvent(new Event('visibilitychange'));
    vi.advanceTimersByTime(minutes * 60_000);
  };
  show(false, 4);
  show(true, 9);
  expect(told).toEqual([true]);
  show(false, 5);
  show(true, 0);
  expect(told).toEqual([true, false, true]);
  vi.useRealTimers();
});
