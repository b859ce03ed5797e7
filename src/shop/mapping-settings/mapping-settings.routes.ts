import type { Routes } from '@angular/router';
import { emptySection } from '../../ui/empty/empty-routes';

export const mappingSettingsRoutes: Routes = emptySection;
