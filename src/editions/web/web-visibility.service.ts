import { Service } from '@angular/core';
import { first, from, interval, map, switchMap } from 'rxjs';
import { VisibilityService } from '../../core/live/visibility.service';

const CLOSES_AFTER = 5 * 60_000;
/**
 * A hidden page is considered suspended if its scripts haven't run for this many milliseconds. The value must be over
 * one minute, because browsers may run a hidden page's timers only once a minute.
 */
const SLEPT_AFTER = 90_000;

/** Closes the live connection of a page that has been hidden for minutes, as the phone app does in the background. */
@Service()
export class WebVisibilityService extends VisibilityService {
  /** When the scripts of the hidden page last ran; `Infinity` while the page is shown. */
  private awakeAt = Infinity;

  constructor() {
    super();
    // The tab may have been opened in the background.
    if (this.document.hidden) this.visibilityChangeSubject$.next(false);
    this.visibilityChange()
      .pipe(
        switchMap((isShown) => {
          if (isShown) {
            const states = this.hasSlept() ? [false, true] : [true];
            this.awakeAt = Infinity;
            return from(states);
          }
          this.awakeAt = Date.now();
          const closesAt = this.awakeAt + CLOSES_AFTER;
          return interval(5_000).pipe(
            first(() => this.hasSlept() || Date.now() >= closesAt),
            map(() => false),
          );
        }),
      )
      .subscribe((isActive) => {
        if (isActive !== this.activityChangeSubject$.value) this.activityChangeSubject$.next(isActive);
      });
  }

  private hasSlept(): boolean {
    const before = this.awakeAt;
    this.awakeAt = Date.now();
    return this.awakeAt - before > SLEPT_AFTER;
  }
}
