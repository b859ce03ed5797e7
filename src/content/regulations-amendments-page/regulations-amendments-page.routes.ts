/*
 * Shows the list of amendments at the path of its parent route.
 */
import type { Routes } from '@angular/router';
import { RegulationsAmendmentsPageComponent } from './regulations-amendments-page.component';

export const regulationsAmendmentsPageRoutes: Routes = [{ path: '', component: RegulationsAmendmentsPageComponent }];
