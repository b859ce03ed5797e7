import type { Routes } from '@angular/router';
import { JackpotBetsViewComponent } from './jackpot-bets-view.component';
import { JackpotViewComponent } from './jackpot-view.component';

export const jackpotJackpotRoutes: Routes = [
  {
    path: '',
    children: [
      { path: '', pathMatch: 'full', component: JackpotViewComponent },
      { path: ':id', component: JackpotBetsViewComponent },
    ],
  },
];
