import type { CashoutType } from './account.enums';

export interface TrackerSettings {
  baseUrl: string;
  configId?: number | string;
  mobileConfigId?: number | string;
  terminalConfigId?: number | string;
}

export interface SystemSettings {
  oddsFormat?: 'decimal' | 'fraction';
  betslip: { defaultCurrency: string; minimumStakes: Partial<Record<string, number>>; ebetslip: boolean };
  tax: { stake: number; country: string; payout?: { value: number; threshold: number } };
  terminal: {
    cashAcceptor: boolean;
    autoAuthentication: boolean;
    unprintedIntervalSeconds: number;
    cashoutTypes?: CashoutType[];
  };
  integrations: {
    leap?: Partial<Record<string, string | number>>;
    liveVisualisation?: TrackerSettings;
    preVisualisation?: TrackerSettings;
    lottery?: { visualizationUrl: string };
  };
}

export type OddsChangePolicy = 'none' | 'accept_any' | 'accept_higher';

/** The sportsbook's data about the logged-in player: whether he accepts changed odds, and his balance. */
export interface ClientRecord {
  odds_betslip_behavior: OddsChangePolicy;
  balance: {
    /** Code of the player's bonus. Missing or empty if he has no bonus. */
    bonus_code?: string;
    bonus_win_multiplier: number;
    bonus_money: number;
    real_money: number;
    currency_code: string;
    bonus_expire: string;
  };
}
