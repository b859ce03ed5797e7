import type { RegistrationStatus } from './account.enums';

export const RegistrationNationality = { polish: 'pl', other: 'other' } as const;
export type RegistrationNationality = (typeof RegistrationNationality)[keyof typeof RegistrationNationality];

export const RegistrationGender = { male: 'm', female: 'f' } as const;
export type RegistrationGender = (typeof RegistrationGender)[keyof typeof RegistrationGender];

interface NamedId {
  id: string;
  name: string;
}

/** Data that a registration form needs from the user service before it opens. */
export interface RegistrationOptionsAnswer {
  status: RegistrationStatus;
  /** Version of the terms that the player accepts by registering. */
  terms: string | number;
  countries?: NamedId[];
  languages?: NamedId[];
  currencies?: string[];
  promocode?: string;
  default_limits?: {
    wager_D?: number;
    wager_M?: number;
    /** Suggested limits for game time, in hours. */
    game_session_time_D?: number;
    game_session_time_M?: number;
  };
  show_protection_facilities_read?: boolean;
  /** Data about the player that the user service already has. */
  user?: Partial<Record<(typeof registeredFields)[number], string>>;
}

export const registeredFields = [
  'first_name',
  'last_name',
  'birth_date',
  'gender',
  'address_1',
  'address_2',
  'postal_code',
  'city',
  'country',
  'language',
  'currency',
  'telephone',
] as const;

export interface RegistrationAnswer {
  /** Whether the player must confirm his telephone number next. */
  sms_verification?: boolean;
  user?: { first_name: string; last_name: string };
}

export interface SmsCheckAnswer {
  success?: boolean;
  user?: { first_name: string; last_name: string };
}

type CamelKey<Key> = Key extends `${infer First}_${infer Rest}` ? `${First}${Capitalize<CamelKey<Rest>>}` : Key;
/** A response whose fields were renamed to camel case, such as `first_name` to `firstName`. */
export type CamelCased<T> = T extends readonly (infer Item)[]
  ? CamelCased<Item>[]
  : T extends object
    ? { [Key in keyof T as CamelKey<Key>]: CamelCased<T[Key]> }
    : T;

export type RegistrationOptions = CamelCased<RegistrationOptionsAnswer>;
export type Registered = Partial<CamelCased<RegistrationAnswer>>;
