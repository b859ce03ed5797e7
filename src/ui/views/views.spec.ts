import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { NotFoundComponent } from './not-found.component';

describe('NotFoundComponent', () => {
  it.each([
    { leaves: false, returns: 1 },
    { leaves: true, returns: 0 },
  ])('returns to the start unless the user has left (left: $leaves)', ({ leaves, returns }) => {
    vi.useFakeTimers();
    TestBed.configureTestingModule({ providers: [provideRouter([])] });
    const navigate = vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(true);
    const fixture = TestBed.createComponent(NotFoundComponent);
    vi.advanceTimersByTime(9999);
    expect(navigate).not.toHaveBeenCalled();
    if (leaves) fixture.destroy();
    vi.advanceTimersByTime(1);
    expect(navigate).toHaveBeenCalledTimes(returns);
    vi.useRealTimers();
  });
});
