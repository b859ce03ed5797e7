import type { SettingsService } from '../core/sportsbook/settings.service';

const MARK = 'kioskdesk';

/** Cashier stations run the same build as the terminals that customers serve themselves at, and are told by their names. */
export const isCashierStation = ({ terminalSerialNumber }: SettingsService): boolean =>
  terminalSerialNumber.includes(MARK);
