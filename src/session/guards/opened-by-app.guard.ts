import { inject } from '@angular/core';
import { type CanActivateFn, Router } from '@angular/router';
import { withoutDialog } from '../../core/dialogs/dialog-address';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';

/**
 * For dialogs that make sense only when the app opens them: whoever types such a dialog's address gets just the page
 * below.
 */
export const openedByApp: CanActivateFn = ({ routeConfig }, { url }) =>
  inject(DialogOutletService).hasOpened(routeConfig?.path ?? '') || withoutDialog(inject(Router).parseUrl(url));
