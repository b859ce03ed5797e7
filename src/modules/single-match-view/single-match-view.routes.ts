import type { Routes } from '@angular/router';
import { emptySection } from '../shared/empty/empty-routes';

/** The match page. The section's route that loads it carries the match's id as the parameter "id". */
export const singleMatchViewRoutes: Routes = emptySection;
