import type { Routes } from '@angular/router';
import { FaqPageComponent } from './faq-page.component';

export const faqPageRoutes: Routes = [{ path: '', component: FaqPageComponent }];
