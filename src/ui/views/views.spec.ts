import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { of, throwError } from 'rxjs';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';
import { AuthorizationService } from '../../session/authorization.service';
import { NotFoundComponent } from './not-found.component';
import { ParallelLimitsModalComponent } from '../../account/user-manager/parallel-limits-modal.component';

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

describe('ParallelLimitsModalComponent', () => {
  it.each([
    { answer: of({}), closes: 1 },
    { answer: throwError(() => new Error('offline')), closes: 0 },
  ])('goes only when the server knows (closes: $closes)', ({ answer, closes }) => {
    const close = vi.fn();
    const getInfo = vi.fn(() => of({}));
    TestBed.configureTestingModule({
      providers: [
        provideRouter([]),
        { provide: DialogOutletService, useValue: { close } },
        { provide: AuthorizationService, useValue: { parallelLimitsAccept: () => answer, getInfo } },
      ],
    });
    TestBed.createComponent(ParallelLimitsModalComponent).componentInstance.confirm();
    expect([close.mock.calls.length, getInfo.mock.calls.length]).toEqual([closes, closes]);
  });
});
