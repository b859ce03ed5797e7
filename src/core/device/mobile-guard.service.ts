import { Service } from '@angular/core';
import { native } from '../../native/bridge';
import { isPhoneBrowser } from './device-type.service';

/** Whether the app runs on a phone, and on what kind of phone. */
@Service()
export class MobileGuardService {
  readonly isMobileApp = native.isPresent;
  isMobile = false;

  constructor() {
    this.isMobileCheck();
  }

  isMobileCheck(): void {
    this.isMobile = isPhoneBrowser() || this.isMobileApp;
  }

  static isSafari(): boolean {
    const agent = navigator.userAgent.toLowerCase();
    const name = agent.indexOf('safari');
    return name >= 0 && !/chrome|android/.test(agent.slice(0, name));
  }

  static isMobileAppIOS(): boolean {
    return native.device?.platform === 'iOS';
  }
}
