/*
 * Loads the mapping page's code only once its route is visited.
 */
import type { Routes } from '@angular/router';

export const mappingSettingsRoutes: Routes = [
  {
    path: '',
    loadComponent: () => import('./mapping-settings.component').then((m) => m.MappingSettingsComponent),
  },
];
