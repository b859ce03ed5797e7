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

/** What a player still has to answer before playing on, in the order in which the app asks. */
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
  /** When the player last changed his telephone number. */
  telephoneSince?: number;
  readonly firstName: string;
  readonly lastName: string;
  /** Where the code of the second login step is sent; missing = the password is enough. */
  readonly secondStep?: SecondStep;
  due: DueAnswers;
  /** Agreement to the processing of personal data, once answered. */
  dataConsent?: boolean;
  readonly ledger: Ledger;
  readonly limits: Limits;
  /**
   * Notices that the player still gets, one with each answer about his balance. They wait until he has answered all
   * that is `due`.
   */
  pendingNotices: ('raises' | 'reality-check')[];
  oddsPolicy: OddsPolicy;
  winBonus?: WinBonus;
  bonusQueue: QueuedBonus[];
  grantedBonuses: GrantedBonus[];
  freeSpins: FreeSpins[];
  lastLogin: number;
  /** How many wrong passwords were typed in a row. */
  wrongPasswords: number;
  /** After too many wrong passwords or codes nobody logs in before this moment. */
  lockedUntil: number;
  /** The player has excluded himself until this moment; `Infinity` = for good. */
  blockedUntil: number;
}

/** A Polish telephone number as accounts keep it, however it is written. */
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
