/*
 * Opens the daily report only if the merchant guard allows it. The guard decides before the
 * component is created, so a refused visit clears no report.
 */
import type { Routes } from '@angular/router';
import { MerchantAuthorizationGuardService } from '../../session/guards/merchant-authorization-guard.service';
import { DailyReportSummaryComponent } from './daily-report-summary.component';

export const merchantDailyReportsRoutes: Routes = [
  { path: '', canActivate: [MerchantAuthorizationGuardService], component: DailyReportSummaryComponent },
];
