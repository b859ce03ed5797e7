import type { Route, Routes } from '@angular/router';
import { DIALOG_OUTLET } from '../../core/dialogs/dialog-address';
import { emptySection } from '../../ui/empty/empty-routes';

const resultDialog = (path: string, result: 'OK' | 'FAIL' | 'ABORT'): Route => ({
  path,
  outlet: DIALOG_OUTLET,
  data: { result },
  loadComponent: () => import('./payment-result.component').then((m) => m.PaymentResultComponent),
});

export const paymentsRoutes: Routes = [
  resultDialog('fail', 'FAIL'),
  resultDialog('success', 'OK'),
  resultDialog('abort', 'ABORT'),
  // By prefix, so that a result dialog has its page beneath it.
  { path: '', children: emptySection },
];
