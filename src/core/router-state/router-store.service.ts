import { Service, inject } from '@angular/core';
import { NavigationCancel, NavigationError, Router, RoutesRecognized } from '@angular/router';
import { BehaviorSubject, type Observable, distinctUntilChanged, map } from 'rxjs';
import { AppRouterStateSerializer } from './app-router-state-serializer';
import { type AppRouterState, initialRouterState } from './router-state';

/**
 * Address, parameters and breadcrumb of the page that was requested last. After a refused navigation, they describe the
 * refused page, not the page on the screen.
 */
@Service()
export class RouterStore {
  private readonly serializer = new AppRouterStateSerializer();
  private readonly slice = new BehaviorSubject({ state: initialRouterState, navigationId: 0 });

  constructor() {
    inject(Router).events.subscribe((event) => {
      if (event instanceof RoutesRecognized)
        this.slice.next({ state: this.serializer.serialize(event.state), navigationId: event.id });
      else if (event instanceof NavigationCancel || event instanceof NavigationError)
        this.slice.next({ state: this.slice.value.state, navigationId: event.id });
    });
  }

  /** Emits the result of `selector` at once, and again whenever it changes. */
  select<T>(selector: (state: AppRouterState) => T): Observable<T> {
    return this.slice.pipe(
      map(({ state }) => state),
      distinctUntilChanged(),
      map(selector),
      distinctUntilChanged(),
    );
  }
}
