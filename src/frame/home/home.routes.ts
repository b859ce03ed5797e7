import type { Routes } from '@angular/router';
import { homeMobileRoutes } from './home-mobile.routes';

/** The web edition has the phone's sections. */
export const homeRoutes: Routes = homeMobileRoutes;
