import { DestroyRef, type Signal, inject, signal } from '@angular/core';
import { firstValueFrom, fromEvent } from 'rxjs';
import { SnackContentEnum, SnackbarService } from '../messages/snackbar.service';
import { backoff } from '../requests/backoff';
import { NewerReleaseService } from './newer-release.service';

interface LazyCode<T> {
  /** Null until the code is there. */
  readonly loaded: Signal<T | null>;
  /** Loads the code for a tap. A failure is told to the player and gives null, and the next tap tries again. */
  want(): Promise<T | null>;
  /** Loads the code ahead of any tap. A failure stays quiet, and the load is tried again by and by. */
  prepare(): Promise<void>;
  /**
   * Loads the code of a part that is shown without a tap. Like `prepare`, but when a newer release has taken the code
   * away, the app may start anew.
   */
  show(): Promise<void>;
}

/**
 * Code that is loaded apart from the code of its page. The framework's own ways, `@defer` and `injectAsync`, remember a
 * failed load for the whole run.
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
    want: () =>
      loadOnce().catch(async () => {
        if (!(await newerRelease.take())) snackbar.show({ content: SnackContentEnum.CONNECTION_PROBLEM });
        return null;
      }),
    prepare: () => keepTrying(),
    show: () => keepTrying(async () => destroyRef.destroyed || newerRelease.take()),
  };
}
