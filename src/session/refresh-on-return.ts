import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { onAppResume } from '../core/live/on-app-resume';
import { PlayerSession } from './player-session';

/**
 * Runs `refresh` when a page's data about its player may be out of date: the app comes back to the foreground, or a
 * command that was sent from an earlier page has ended meanwhile. Call it in the constructor.
 */
export function refreshOnReturn(refresh: () => void): void {
  onAppResume(refresh);
  inject(PlayerSession).unseenChange$.pipe(takeUntilDestroyed()).subscribe(refresh);
}
