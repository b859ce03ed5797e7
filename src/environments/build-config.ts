import type { AppType } from '../records/app.enums';
import { version } from '../../package.json';
import { RegistrationType } from './registrations.enums';

/** The settings of an edition that are fixed when it is built. Each edition has one such record. */
export interface BuildConfig {
  app: AppType;
  brand: string;
  version: string;
  locale: string;
  langs: readonly string[];
  handlers: string;
  customEnvironment?: {
    betslip?: { maxNumberOfBets?: number };
    registrationType?: RegistrationType;
    /** The deposit page asks for the bonus first, and for the payment method after it. */
    depositBonusFirst?: boolean;
    overrideCmsAppType?: string;
    terminal?: { forcedAutoAuthentication?: boolean };
  };
}

/** What all editions of this release have in common. */
export const release = {
  brand: 'quorvapl',
  version,
  locale: 'pl',
  langs: ['en', 'pl', 'uk'],
  handlers: 'production',
  customEnvironment: {
    betslip: { maxNumberOfBets: 15 },
    registrationType: RegistrationType.FiveSteps,
  },
} satisfies Omit<BuildConfig, 'app'>;
