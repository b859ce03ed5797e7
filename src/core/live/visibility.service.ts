import { Service, inject, DOCUMENT } from '@angular/core';
import { BehaviorSubject, type Observable, merge } from 'rxjs';

/** Whether the page is shown, and whether the app runs in the foreground. */
@Service()
export class VisibilityService {
  protected readonly document = inject(DOCUMENT);
  readonly visibilityChangeSubject$ = new BehaviorSubject(true);
  readonly activityChangeSubject$ = new BehaviorSubject(true);
  /** Repeats `visibilityChangeSubject$` and `activityChangeSubject$`: the last value that either of the two emitted. */
  readonly isAppActiveSubject$ = new BehaviorSubject(false);

  constructor() {
    merge(this.visibilityChangeSubject$, this.activityChangeSubject$).subscribe(this.isAppActiveSubject$);
    this.watchVisibilityChange();
  }

  visibilityChange(): Observable<boolean> {
    return this.visibilityChangeSubject$.asObservable();
  }
  activityChange(): Observable<boolean> {
    return this.activityChangeSubject$.asObservable();
  }
  isAppActive(): Observable<boolean> {
    return this.isAppActiveSubject$.asObservable();
  }

  protected watchVisibilityChange(): void {
    this.document.addEventListener('visibilitychange', () => this.visibilityChangeSubject$.next(!this.document.hidden));
  }
}
