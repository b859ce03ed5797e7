import type { AppType } from '../records/app.enums';
import { version } from '../../package.json';
import { RegistrationType } from './registrations.enums';

/** What an edition fixes when it is built. Every edition is one such record. */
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

/** What all editions of this release agree on. */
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
