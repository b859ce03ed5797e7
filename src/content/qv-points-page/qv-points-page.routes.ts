/*
 * Shows the points page at the path of its parent route.
 */
import type { Routes } from '@angular/router';
import { QvPointsPageComponent } from './qv-points-page.component';

export const qvPointsPageRoutes: Routes = [{ path: '', component: QvPointsPageComponent }];
