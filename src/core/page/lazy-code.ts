import { DestroyRef, type Signal, inject, signal } from '@angular/core';
import { firstValueFrom, fromEvent } from 'rxjs';
import { SnackContentEnum, SnackbarService } from '../messages/snackbar.service';
import { backoff } from '../requests/backoff';
import { NewerReleaseService } from './newer-release.service';

interface LazyCode<T> {
  /** Null until the code has loaded. */
  readonly loaded: Signal<T | null>;
  /**
   * Loads the code after a tap. If that fails, the player sees a message, the result is null, and the next tap tries
   * again.
   */
  loadForTap(): Promise<T | null>;
  /** Loads the code before any tap. If that fails, the player sees no message, and the code tries again later. */
  prepare(): Promise<void>;
  /**
   * Loads the code of a part that is shown without a tap. Like `prepare`, but if a newer release has removed the code,
   * the app may reload.
   */
  show(): Promise<void>;
}

/**
 * Code that is loaded separately from the code of its page. Angular's own ways, `@defer` and `injectAsync`, don't try
 * again after a failed load until the app restarts.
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
