import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';
import { NotFoundComponent } from './not-found.component';

describe('NotFoundComponent', () => {
  beforeEach(() => {
    vi.useFakeTimers();
    TestBed.configureTestingModule({ providers: [provideRouter([])] });
  });
  afterEach(() => void vi.useRealTimers());

  it.each([
    { leaves: false, returns: 1 },
    { leaves: true, returns: 0 },
  ])('opens the start page unless the user has left (left: $leaves)', ({ leaves, returns }) => {
    const navigate = vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(true);
    const fixture = TestBed.createComponent(NotFoundComponent);
    vi.advanceTimersByTime(9999);
    expect(navigate).not.toHaveBeenCalled();
    if (leaves) fixture.destroy();
    vi.advanceTimersByTime(1);
    expect(navigate).toHaveBeenCalledTimes(returns);
  });

  it('opens the start page only after an open dialog is closed', () => {
    const navigate = vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(true);
    const dialog = vi.spyOn(TestBed.inject(DialogOutletService), 'current', 'get').mockReturnValue('login');
    TestBed.createComponent(NotFoundComponent);
    vi.advanceTimersByTime(30_000);
    expect(navigate).not.toHaveBeenCalled();
    dialog.mockReturnValue(undefined);
    vi.advanceTimersByTime(10_000);
    expect(navigate).toHaveBeenCalledOnce();
  });
});
