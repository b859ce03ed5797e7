import { inject } from '@angular/core';
import { type CanActivateFn, Router } from '@angular/router';
import { withoutDialog } from '../../core/dialogs/dialog-address';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';

/** For dialogs that make sense only when the app has a reason for them: an address opens just the page below. */
export const openedByApp: CanActivateFn = ({ routeConfig }, { url }) =>
  inject(DialogOutletService).hasOpened(routeConfig?.path ?? '') || withoutDialog(inject(Router).parseUrl(url));
