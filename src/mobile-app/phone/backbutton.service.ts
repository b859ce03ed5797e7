import { Service } from '@angular/core';
import { Subscription } from 'rxjs';
import { native } from '../../native/bridge';

/** Hands each press of the back button to the newest listener. */
@Service()
export class BackbuttonService {
  private readonly subscribers = new Map<number, () => void>();

  constructor() {
    native.on('backbutton', () => this.getLastListener()?.());
  }

  subscribe(listener: () => void): Subscription {
    const key = Math.max(-1, ...this.subscribers.keys()) + 1;
    this.subscribers.set(key, listener);
    return new Subscription(() => this.subscribers.delete(key));
  }

  getLastListener(): (() => void) | undefined {
    return this.subscribers.get(Math.max(-1, ...this.subscribers.keys()));
  }
}
