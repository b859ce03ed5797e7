import { Service } from '@angular/core';
import { map, of, switchMap, timer } from 'rxjs';
import { VisibilityService } from '../../core/live/visibility.service';

const CLOSES_AFTER = 5 * 60_000;

/** A page that nobody has looked at for minutes closes its live connection, as a phone's app does in the background. */
@Service()
export class WebVisibilityService extends VisibilityService {
  constructor() {
    super();
    this.visibilityChange()
      .pipe(switchMap((isShown) => (isShown ? of(true) : timer(CLOSES_AFTER).pipe(map(() => false)))))
      .subscribe((isActive) => {
        if (isActive !== this.activityChangeSubject$.value) this.activityChangeSubject$.next(isActive);
      });
  }
}
