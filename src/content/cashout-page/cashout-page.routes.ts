import type { Routes } from '@angular/router';
import { CashoutPageComponent } from './cashout-page.component';

export const cashoutPageRoutes: Routes = [{ path: '', component: CashoutPageComponent }];
