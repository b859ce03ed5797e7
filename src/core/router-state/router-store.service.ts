import { Service, inject } from '@angular/core';
import { NavigationCancel, NavigationError, Router, RoutesRecognized } from '@angular/router';
import { BehaviorSubject, type Observable, distinctUntilChanged, map } from 'rxjs';
import { AppRouterStateSerializer } from './app-router-state-serializer';
import { type AppRouterState, initialRouterState } from './router-state';

/**
 * What the app reads from the current route: address, parameters and breadcrumb. It changes as soon as a navigation's
 * target is recognised, and keeps that target even if the navigation is then refused.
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

  /** Emits what `selector` reads from the current route's state: first the present value, then each new one. */
  select<T>(selector: (state: AppRouterState) => T): Observable<T> {
    return this.slice.pipe(
      map(({ state }) => state),
      distinctUntilChanged(),
      map(selector),
      distinctUntilChanged(),
    );
  }
}
