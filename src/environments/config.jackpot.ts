import { AppType } from '../records/app.enums';
import { type BuildConfig, release } from './build-config';

/** The jackpot edition: a web page with content documents of its own, whose menu leads to the pool game. */
export const config: BuildConfig = {
  ...release,
  app: AppType.web,
  customEnvironment: { ...release.customEnvironment, overrideCmsAppType: 'jackpot' },
};
