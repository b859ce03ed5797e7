/*
 * Opens the main terms by default. An empty path is a prefix of every URL, so without `pathMatch:
 * 'full'` the redirect would also catch the special rules.
 */
import type { Routes } from '@angular/router';
import { RegulationsMainComponent } from './regulations-main.component';
import { RegulationsSpecialRulesComponent } from './regulations-special-rules.component';
import { RegulationsComponent } from './regulations.component';

export const regulationsRoutes: Routes = [
  {
    path: '',
    component: RegulationsComponent,
    children: [
      { path: '', pathMatch: 'full', redirectTo: 'start' },
      { path: 'start', component: RegulationsMainComponent },
      { path: 'zasady-specjalne', label: 'Specjalne zasady', component: RegulationsSpecialRulesComponent },
    ],
  },
];
