import type { RegistrationStatus } from './account.enums';

export const RegistrationNationality = { polish: 'pl', other: 'other' } as const;
export type RegistrationNationality = (typeof RegistrationNationality)[keyof typeof RegistrationNationality];

export const RegistrationGender = { male: 'm', female: 'f' } as const;
export type RegistrationGender = (typeof RegistrationGender)[keyof typeof RegistrationGender];

interface NamedId {
  id: string;
  name: string;
}

/** The user service's answer before a registration form opens, under its own field names. */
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
    /** Suggested limits of the time spent playing, in hours. */
    game_session_time_D?: number;
    game_session_time_M?: number;
  };
  show_protection_facilities_read?: boolean;
  /** What the user service knows of the player already. */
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
  /** The telephone has to be confirmed next. */
  sms_verification?: boolean;
  user?: { first_name: string; last_name: string };
}

export interface SmsCheckAnswer {
  success?: boolean;
  user?: { first_name: string; last_name: string };
}

type CamelKey<Key> = Key extends `${infer First}_${infer Rest}` ? `${First}${Capitalize<CamelKey<Rest>>}` : Key;
/** A server answer whose field names were converted to the app's own spelling, such as `firstName` for `first_name`. */
export type CamelCased<T> = T extends readonly (infer Item)[]
  ? CamelCased<Item>[]
  : T extends object
    ? { [Key in keyof T as CamelKey<Key>]: CamelCased<T[Key]> }
    : T;

export type RegistrationOptions = CamelCased<RegistrationOptionsAnswer>;
export type Registered = Partial<CamelCased<RegistrationAnswer>>;
