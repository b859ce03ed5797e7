import { Service } from '@angular/core';
import { native } from '../../native/bridge';

@Service()
export class KeepAwakeService {
  /** Keeps the phone's screen on: live odds are read without touching it. */
  keepAwake(): void {
    native.keepAwake();
  }
}
