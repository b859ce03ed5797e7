import { AppType } from '../records/app.enums';
import { type BuildConfig, release } from './build-config';

/** The web edition. */
export const config: BuildConfig = { ...release, app: AppType.web };
