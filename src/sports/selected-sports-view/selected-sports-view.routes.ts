import type { Routes } from '@angular/router';
import { MatchesFilteredBySidebarSportsService } from '../../offer/matches-list/matches-filtered-by-sidebar-sports.service';
import { SelectedSportsViewComponent } from './selected-sports-view.component';

export const selectedSportsViewRoutes: Routes = [
  { path: '', providers: [MatchesFilteredBySidebarSportsService], component: SelectedSportsViewComponent },
];
