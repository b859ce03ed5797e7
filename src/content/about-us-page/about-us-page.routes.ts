import type { Routes } from '@angular/router';
import { AboutUsPageComponent } from './about-us-page.component';

export const aboutUsPageRoutes: Routes = [{ path: '', component: AboutUsPageComponent }];
