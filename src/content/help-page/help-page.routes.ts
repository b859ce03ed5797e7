import type { Routes } from '@angular/router';
import { HelpPageComponent } from './help-page.component';

export const helpPageRoutes: Routes = [{ path: '', component: HelpPageComponent }];
