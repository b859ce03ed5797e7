import { Service } from '@angular/core';
import { native } from '../../native/bridge';

@Service()
export class KeepAwakeService {
  /** Live odds are read without touching the screen. */
  keepAwake(): void {
    native.keepAwake();
  }
}
