import { Service, inject } from '@angular/core';
import { Router, RoutesRecognized } from '@angular/router';
import { BehaviorSubject, type Observable, distinctUntilChanged, filter, map } from 'rxjs';
import { AppRouterStateSerializer } from './app-router-state-serializer';
import { type AppRouterState, initialRouterState } from './router-state';

/** The slice "router": renewed once per navigation, when its target is recognised; a refused target stays. */
@Service()
export class RouterStore {
  private readonly serializer = new AppRouterStateSerializer();
  private readonly slice = new BehaviorSubject({ state: initialRouterState, navigationId: 0 });

  constructor() {
    inject(Router)
      .events.pipe(filter((event) => event instanceof RoutesRecognized))
      .subscribe(({ id, state }) => this.slice.next({ state: this.serializer.serialize(state), navigationId: id }));
  }

  /** The chosen value at once, then every changed one. */
  select<T>(selector: (state: AppRouterState) => T): Observable<T> {
    return this.slice.pipe(
      map(({ state }) => selector(state)),
      distinctUntilChanged(),
    );
  }
}
