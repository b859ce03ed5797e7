import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { onAppResume } from '../core/live/on-app-resume';
import { PlayerSession } from './player-session';

/**
 * Calls `refresh` when the open page may be out of date: when the app returns to the foreground, or when a command has
 * ended after the player left its page.
 */
export function refreshOnReturn(refresh: () => void): void {
  onAppResume(refresh);
  inject(PlayerSession).reloadOpenPages$.pipe(takeUntilDestroyed()).subscribe(refresh);
}
