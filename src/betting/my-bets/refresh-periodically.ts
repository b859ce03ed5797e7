import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { interval, merge } from 'rxjs';
import { onAppResume } from '../../core/live/on-app-resume';
import { WebsocketService } from '../../core/live/websocket.service';

const EVERY = 30_000;

/**
 * Runs `refresh` at intervals, when the app is shown again and after each break in the live connection, until the
 * calling component is destroyed. The live connection doesn't report settled coupons, and the app misses cash-out
 * offers while it sleeps. Call it in the constructor.
 */
export function refreshPeriodically(refresh: () => void): void {
  onAppResume(refresh);
  merge(interval(EVERY), inject(WebsocketService).reopened$).pipe(takeUntilDestroyed()).subscribe(refresh);
}
