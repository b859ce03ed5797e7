import type { AppType } from '../records/app.enums';
import { version } from '../../package.json';
import { RegistrationType } from './registrations.enums';

/** Settings that are fixed when an edition is built. Each edition has its own. */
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
    /** Whether the deposit page asks for the bonus before the payment method. */
    depositBonusFirst?: boolean;
    overrideCmsAppType?: string;
    terminal?: { forcedAutoAuthentication?: boolean };
  };
}

/** Settings that all editions share. */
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
