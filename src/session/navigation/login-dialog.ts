import type { AppTypeService } from '../../core/device/app-type.service';

/** Route name of the login dialog. The phone app has a dialog of its own, which also accepts a PIN. */
export const loginDialog = ({ appTypeForCmsJson }: AppTypeService): string =>
  appTypeForCmsJson === 'mobile' ? 'login-mobile' : 'login';
