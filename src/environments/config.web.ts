import { AppType } from '../modules/shared/enums/app.enums';
import { type BuildConfig, release } from './build-config';

/** The web edition. */
export const config: BuildConfig = { ...release, app: AppType.web };
