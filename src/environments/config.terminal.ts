import { AppType } from '../records/app.enums';
import { type BuildConfig, release } from './build-config';

export const config: BuildConfig = { ...release, app: AppType.terminal };
