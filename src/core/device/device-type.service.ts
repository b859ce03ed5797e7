import { Service } from '@angular/core';
import { config } from '../../environments/config';
import { native } from '../../native/bridge';
import { AppType, Device } from '../../records/app.enums';

const PHONES = /Android|webOS|iPhone|iPad|iPod|BlackBerry|Windows Phone/i;

export const isPhoneBrowser = (): boolean => PHONES.test(globalThis.navigator?.userAgent ?? '');

@Service()
export class DeviceTypeService {
  get device(): Device {
    if (config.app === AppType.terminal) return Device.terminal;
    if (native.isPresent) return Device.mobileApp;
    return isPhoneBrowser() ? Device.mobile : Device.web;
  }

  get mobileDeviceId(): string {
    return (this.device === Device.mobileApp && native.device?.id) || 'mobiletest';
  }
}
