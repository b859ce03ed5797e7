import { UserType } from '../../src/records/account.enums.ts';
import type { FreeSpins, GrantedBonus, QueuedBonus } from '../../src/records/bonuses.model.ts';
import type { OddsChangePolicy } from '../../src/records/system-settings.model.ts';
import { Ledger } from '../wallet/ledger.ts';
import { Limits } from '../wallet/limits.ts';
import type { WinBonus } from '../wallet/bonuses.ts';

export const AccountKind = {
  Player: UserType.player,
  Cashier: UserType.merchant,
  Terminal: UserType.terminal,
} as const;
export type AccountKind = UserType;

export const OddsPolicy = {
  None: 'none',
  AcceptAny: 'accept_any',
  AcceptHigher: 'accept_higher',
} as const satisfies Record<string, OddsChangePolicy>;
export type OddsPolicy = OddsChangePolicy;

/** The compulsory dialogs that the player hasn't completed yet, in the order in which the app shows them. */
interface DueAnswers {
  terms: boolean;
  consents: boolean;
  limits: boolean;
  password: boolean;
  limitRenewal: boolean;
}

export interface Account {
  readonly id: number;
  readonly login: string;
  password: string;
  readonly kind: AccountKind;
  readonly email: string;
  telephone: string;
  telephoneSince?: number;
  readonly firstName: string;
  readonly lastName: string;
  /** Where the code for a two-step login is sent. Undefined if the password alone is enough. */
  readonly secondStep?: SecondStep;
  due: DueAnswers;
  /** Whether the player agrees to the processing of his personal data. Undefined until he has answered. */
  dataConsent?: boolean;
  readonly ledger: Ledger;
  readonly limits: Limits;
  pendingNotices: ('raises' | 'reality-check')[];
  oddsPolicy: OddsPolicy;
  winBonus?: WinBonus;
  bonusQueue: QueuedBonus[];
  grantedBonuses: GrantedBonus[];
  freeSpins: FreeSpins[];
  lastLogin: number;
  wrongPasswords: number;
  /** Nobody can log in to this account before this moment. Set after too many wrong passwords or codes. */
  lockedUntil: number;
  /** End of the player's self-exclusion. `Infinity` = it is permanent. */
  blockedUntil: number;
}

/** Strips spaces and the country code from a Polish telephone number. Accounts store numbers in this form. */
export const bareTelephone = (text: string): string => text.replace(/\D/g, '').replace(/^(00)?48(?=\d{9}$)/, '');

export const SecondStep = { Email: 1, Phone: 2 } as const;
export type SecondStep = (typeof SecondStep)[keyof typeof SecondStep];

const nothingDue = (): DueAnswers => ({
  terms: false,
  consents: false,
  limits: false,
  password: false,
  limitRenewal: false,
});

type Given = Pick<Account, 'id' | 'login' | 'password'> & Partial<Account>;

export function openAccount(given: Given): Account {
  return {
    kind: AccountKind.Player,
    email: `${given.login}@example.com`,
    telephone: String(500100200 + given.id),
    firstName: 'Jan',
    lastName: 'Testowy',
    due: nothingDue(),
    dataConsent: true,
    ledger: new Ledger(),
    limits: new Limits(false),
    pendingNotices: [],
    oddsPolicy: OddsPolicy.None,
    bonusQueue: [],
    grantedBonuses: [],
    freeSpins: [],
    lastLogin: 0,
    wrongPasswords: 0,
    lockedUntil: 0,
    blockedUntil: 0,
    ...given,
  };
}

/**
 * Coupons and payments that are older aren't listed. Customers of a terminal share its account, and must not see each
 * other's tickets and payments. But the app looks there for what it has just sent.
 */
export const listedSince = ({ kind }: Account, now: number): number =>
  kind === AccountKind.Terminal ? now - 3 * 60_000 : -Infinity;
