/*
 * Shows the responsible gaming page at the path of its parent route.
 */
import type { Routes } from '@angular/router';
import { ResponsibleGamingPageComponent } from './responsible-gaming-page.component';

export const responsibleGamingPageRoutes: Routes = [{ path: '', component: ResponsibleGamingPageComponent }];
