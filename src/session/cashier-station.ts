import type { SettingsService } from '../core/sportsbook/settings.service';
import { config } from '../environments/config';
import { AppType } from '../records/app.enums';

const MARK = 'kioskdesk';

/**
 * Cashier stations run the same build as self-service terminals: only the serial number tells which of them this is.
 */
export const isCashierStation = ({ terminalSerialNumber }: SettingsService): boolean =>
  terminalSerialNumber.includes(MARK);

/** Whether this device is a self-service terminal, which many customers use one after another. */
export const isSelfService = (settings: SettingsService): boolean =>
  config.app === AppType.terminal && !isCashierStation(settings);
