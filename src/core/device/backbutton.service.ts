import { Service, inject } from '@angular/core';
import { Subject, Subscription } from 'rxjs';
import { native } from '../../native/bridge';
import { TapShieldService } from '../page/tap-shield.service';

/**
 * Passes each press of the back button to the newest listener. Every layer over the page listens while it is open, so
 * the topmost one goes first.
 */
@Service()
export class BackbuttonService {
  /** Emits whenever a listener for the back button was added or removed. */
  readonly changed = new Subject<void>();
  /**
   * For a browser's Forward button: reopens the layer that was closed last, such as the betslip, if that is possible.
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
