import { Service, inject } from '@angular/core';
import { Subject, Subscription } from 'rxjs';
import { native } from '../../native/bridge';
import { TapShieldService } from '../page/tap-shield.service';

/**
 * Passes each press of the phone's back button to the newest listener. Each layer over the page adds a listener when it
 * opens, so the topmost layer closes first.
 */
@Service()
export class BackbuttonService {
  /** Emits when a listener was added or removed. */
  readonly changed = new Subject<void>();
  /**
   * Called by the browser's Forward button. Reopens the layer that was closed last, such as the betslip. Undefined if
   * it can't be reopened.
   */
  reopenLast?: () => void;
  private readonly subscribers = new Map<number, () => void>();

  constructor() {
    const tapShield = inject(TapShieldService);
    native.on('backbutton', () => {
      if (!tapShield.isBackButtonPaused) this.getLastListener()?.();
    });
  }

  get count(): number {
    return this.subscribers.size;
  }

  subscribe(listener: () => void, reopen?: () => void): Subscription {
    const key = Math.max(-1, ...this.subscribers.keys()) + 1;
    this.subscribers.set(key, listener);
    this.changed.next();
    return new Subscription(() => {
      this.subscribers.delete(key);
      this.reopenLast = reopen;
      this.changed.next();
    });
  }

  getLastListener(): (() => void) | undefined {
    return this.subscribers.get(Math.max(-1, ...this.subscribers.keys()));
  }
}
