/*
 * Shows the privacy policy at the path of its parent route.
 */
import type { Routes } from '@angular/router';
import { PrivacyPolicyPageComponent } from './privacy-policy-page.component';

export const privacyPolicyPageRoutes: Routes = [{ path: '', component: PrivacyPolicyPageComponent }];
