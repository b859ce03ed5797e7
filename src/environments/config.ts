import { AppType } from '../records/app.enums';
import { type BuildConfig, release } from './build-config';

/** Settings of the phone app. When another edition is built, its own `config.<edition>.ts` replaces this file. */
export const config: BuildConfig = { ...release, app: AppType.mobileAndroidApp };
