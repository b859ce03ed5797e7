import { Service, inject, DOCUMENT } from '@angular/core';
import { BehaviorSubject, type Observable, merge } from 'rxjs';

/**
 * Whether the page is visible, and whether the app is active. On the web, a hidden page stays active for some minutes.
 */
@Service()
export class VisibilityService {
  protected readonly document = inject(DOCUMENT);
  readonly visibilityChangeSubject$ = new BehaviorSubject(true);
  readonly activityChangeSubject$ = new BehaviorSubject(true);
  /** The latest value from `visibilityChangeSubject$` or `activityChangeSubject$`, whichever emitted last. */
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
