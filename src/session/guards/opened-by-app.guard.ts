import { inject } from '@angular/core';
import { type CanActivateFn, Router } from '@angular/router';
import { withoutDialog } from '../../core/dialogs/dialog-address';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';

/**
 * Guards dialogs that only the app itself may open. Somebody who types such a dialog's address sees just the page
 * behind it.
 */
export const openedByApp: CanActivateFn = ({ routeConfig }, { url }) =>
  inject(DialogOutletService).hasOpened(routeConfig?.path ?? '') || withoutDialog(inject(Router).parseUrl(url));
