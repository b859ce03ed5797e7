import { AppType } from '../records/app.enums';
import { type BuildConfig, release } from './build-config';

/** The phone app. Other editions put their own `config.<edition>.ts` in this file's place when they are built. */
export const config: BuildConfig = { ...release, app: AppType.mobileAndroidApp };
