import type { AppType } from '../modules/shared/enums/app.enums';
import type { RegistrationType } from './registrations.enums';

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
    overrideCmsAppType?: string;
    terminal?: { forcedAutoAuthentication?: boolean };
  };
}
