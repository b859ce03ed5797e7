import { AppType } from '../records/app.enums';
import { type BuildConfig, release } from './build-config';

/** The jackpot edition: a web page with its own content documents and a menu entry for the pool game. */
export const config: BuildConfig = {
  ...release,
  app: AppType.web,
  customEnvironment: { ...release.customEnvironment, overrideCmsAppType: 'jackpot' },
};
