import type { Routes } from '@angular/router';
import { HowToPlayPageComponent } from './how-to-play-page.component';

export const howToPlayPageRoutes: Routes = [{ path: '', component: HowToPlayPageComponent }];
