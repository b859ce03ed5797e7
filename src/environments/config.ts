import { AppType } from '../modules/shared/enums/app.enums';
import type { BuildConfig } from './build-config';
import { RegistrationType } from './registrations.enums';

/** The phone app. Other editions put their own `config.<edition>.ts` in this file's place when they are built. */
export const config: BuildConfig = {
  app: AppType.mobileAndroidApp,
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
