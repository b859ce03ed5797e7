import type { Routes } from '@angular/router';
import { emptySection } from '../../ui/empty/empty-routes';

export const myBetsRoutes: Routes = emptySection;

/** The shop terminal's own screens. */
export const myBetsTerminalRoutes: Routes = emptySection;
