import type { AppTypeService } from '../../core/device/app-type.service';

/** Route name of the login: phones have one of their own, with a PIN. */
export const loginDialog = ({ appTypeForCmsJson }: AppTypeService): string =>
  appTypeForCmsJson === 'mobile' ? 'login-mobile' : 'login';
