import type { Routes } from '@angular/router';
import { SingleMatchViewComponent } from './single-match-view.component';

/** The match page. The section's route that loads it carries the match's id as the parameter "id". */
export const singleMatchViewRoutes: Routes = [{ path: '', component: SingleMatchViewComponent }];
