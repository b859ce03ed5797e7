import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { interval, merge } from 'rxjs';
import { onAppResume } from '../../core/live/on-app-resume';
import { WebsocketService } from '../../core/live/websocket.service';

const EVERY = 30_000;

/**
 * Runs `refresh` when what was read may be out of date, until the component that asked for it is destroyed: nothing
 * tells of a settled coupon, and offers are missed while the app sleeps. Call it in the constructor.
 */
export function keepFresh(refresh: () => void): void {
  onAppResume(refresh);
  merge(interval(EVERY), inject(WebsocketService).reopened$).pipe(takeUntilDestroyed()).subscribe(refresh);
}
