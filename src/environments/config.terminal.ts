import { AppType } from '../modules/shared/enums/app.enums';
import type { BuildConfig } from './build-config';
import { RegistrationType } from './registrations.enums';

/** The shop terminal. */
export const config: BuildConfig = {
  app: AppType.terminal,
  brand: 'quorvapl',
  version: '5.2.3',
  locale: 'pl',
  langs: ['en', 'pl', 'uk'],
  handlers: 'production',
  customEnvironment: {
    betslip: { maxNumberOfBets: 15 },
    registrationType: RegistrationType.FiveSteps,
  },
};
