import type { Routes } from '@angular/router';
import { AdventCalendarPageComponent } from './advent-calendar-page.component';

export const adventCalendarPageRoutes: Routes = [{ path: '', component: AdventCalendarPageComponent }];
