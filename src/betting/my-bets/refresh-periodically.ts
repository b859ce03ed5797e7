import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { interval, merge } from 'rxjs';
import { onAppResume } from '../../core/live/on-app-resume';
import { WebsocketService } from '../../core/live/websocket.service';

const EVERY = 30_000;

/**
 * Runs `refresh` every 30 seconds and whenever the app or its live connection comes back, because live updates don't
 * report settled coupons. Call it in a component's constructor.
 */
export function refreshPeriodically(refresh: () => void): void {
  onAppResume(refresh);
  merge(interval(EVERY), inject(WebsocketService).reopened$).pipe(takeUntilDestroyed()).subscribe(refresh);
}
