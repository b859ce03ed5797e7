import type { SettingsService } from '../core/sportsbook/settings.service';
import { config } from '../environments/config';
import { AppType } from '../records/app.enums';

const MARK = 'kioskdesk';

/** Cashier stations and self-service terminals run the same build. Only the device's serial number tells them apart. */
export const isCashierStation = ({ terminalSerialNumber }: SettingsService): boolean =>
  terminalSerialNumber.includes(MARK);

/** Whether this device is a self-service terminal, which many customers use one after another. */
export const isSelfService = (settings: SettingsService): boolean =>
  config.app === AppType.terminal && !isCashierStation(settings);
