/*
 * Passes the shared `emptySection` routes on under this section's name.
 */
import type { Routes } from '@angular/router';
import { emptySection } from '../shared/empty/empty-routes';

export const preMatchesRoutes: Routes = emptySection;
