import { DestroyRef, type Signal, inject, signal } from '@angular/core';
import { firstValueFrom, fromEvent } from 'rxjs';
import { SnackContentEnum, SnackbarService } from '../messages/snackbar.service';
import { backoff } from '../requests/backoff';
import { NewerReleaseService } from './newer-release.service';

interface LazyCode<T> {
  readonly loaded: Signal<T | null>;
  /**
   * Loads code that a tap needs. If loading fails, the player sees a message and the result is null. The next tap tries
   * again.
   */
  loadForTap(): Promise<T | null>;
  /** Loads the code in advance. If loading fails, the player sees no message, and the code is requested again later. */
  prepare(): Promise<void>;
  /**
   * Loads code for something that appears without a tap, such as the live matches on the start page. If a newer release
   * has deleted the code from the server, the app reloads to get the new release, but not while the player is paying or
   * filling in a form.
   */
  show(): Promise<void>;
}

/**
 * Loads code separately from its page. If a load fails, it is tried again. Angular's `@defer` and `injectAsync` would
 * try again only after a restart of the app.
 *
 *     protected readonly betslip = lazyCode(() => import('./betslip.component').then((m) => m.BetslipComponent));
 *
 *     <ng-container [ngComponentOutlet]="betslip.loaded()" />
 */
export function lazyCode<T>(load: () => Promise<T>): LazyCode<T> {
  const [snackbar, newerRelease] = [inject(SnackbarService), inject(NewerReleaseService)];
  const destroyRef = inject(DestroyRef);
  const loaded = signal<T | null>(null);
  let loading: Promise<T> | undefined;

  const loadOnce = (): Promise<T> =>
    (loading ??= load().then(
      (code) => {
        loaded.set(code);
        return code;
      },
      (error: unknown) => {
        loading = undefined;
        throw error;
      },
    ));

  const keepTrying = async (isOver?: () => Promise<boolean>): Promise<void> => {
    for (let attempt = 1; !loaded(); attempt++) {
      await loadOnce().catch(() => null);
      if (loaded() || (await isOver?.())) return;
      await firstValueFrom(backoff(attempt, fromEvent(window, 'online')));
    }
  };

  return {
    loaded: loaded.asReadonly(),
    loadForTap: () =>
      loadOnce().catch(async () => {
        if (!(await newerRelease.reloadIfOutdated())) snackbar.show({ content: SnackContentEnum.CONNECTION_PROBLEM });
        return null;
      }),
    prepare: () => keepTrying(),
    show: () => keepTrying(async () => destroyRef.destroyed || newerRelease.reloadIfOutdated()),
  };
}
