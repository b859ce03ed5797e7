import { Service } from '@angular/core';
import { native } from '../../native/bridge';

@Service()
export class KeepAwakeService {
  /** Keeps the phone's screen on: players watch live odds without touching it. */
  keepAwake(): void {
    native.keepAwake();
  }
}
