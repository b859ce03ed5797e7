import { AppType } from '../records/app.enums';
import { type BuildConfig, release } from './build-config';

/** The TV edition: the display screens of a betting shop. */
export const config: BuildConfig = { ...release, app: AppType.tv };
