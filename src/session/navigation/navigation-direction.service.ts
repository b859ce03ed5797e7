import { Location } from '@angular/common';
import { Service, inject } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import { BehaviorSubject, EMPTY, Observable, Subject, exhaustMap, filter, map, merge, take, tap } from 'rxjs';
import { NavigationDirectionTypes } from '../../records/app.enums';

/** Tells whether the player reached the current page by going forward or back. */
@Service()
export class NavigationDirectionService {
  private readonly directionSubject$ = new BehaviorSubject<NavigationDirectionTypes>(
    NavigationDirectionTypes.forwardByRouter,
  );
  private readonly navigateFromBreadcrumbSubject$ = new Subject<void>();
  /** True from a press of the back button or a tap on a breadcrumb until that navigation has ended. */
  isSteppingBack = false;

  constructor() {
    const location = inject(Location);
    const ends = inject(Router).events.pipe(filter((event) => event instanceof NavigationEnd));
    const presses = new Observable<unknown>((presses) => location.subscribe((event) => presses.next(event)));
    merge(
      ends.pipe(map(() => NavigationDirectionTypes.forwardByRouter)),
      presses.pipe(map(() => NavigationDirectionTypes.backByBrowserButton)),
      this.navigateFromBreadcrumbSubject$.pipe(map(() => NavigationDirectionTypes.backByBreadcrumb)),
    )
      .pipe(
        exhaustMap((direction) => {
          this.directionSubject$.next(direction);
          this.isSteppingBack = direction !== NavigationDirectionTypes.forwardByRouter;
          // The navigation that a step back causes must not count as a step forward.
          return this.isSteppingBack
            ? ends.pipe(
                take(1),
                tap(() => (this.isSteppingBack = false)),
              )
            : EMPTY;
        }),
      )
      .subscribe();
  }

  /** Emits the latest direction at once, then every later one. */
  getDirection(): Observable<NavigationDirectionTypes> {
    return this.directionSubject$.asObservable();
  }

  /** Call this just before navigating to the page of a breadcrumb. */
  setNavigateFromBreadcrumb(): void {
    this.navigateFromBreadcrumbSubject$.next();
  }
}
