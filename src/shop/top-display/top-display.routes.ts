import type { Routes } from '@angular/router';
import { MarketResultsBarService } from './results-bar/market-results-bar.service';
import { TopDisplayComponent } from './top-display.component';

export const topDisplayRoutes: Routes = [
  { path: '', providers: [MarketResultsBarService], component: TopDisplayComponent },
];
