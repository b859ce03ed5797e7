import type { Route, Routes } from '@angular/router';
import { MarketSelectService } from '../../offer/markets-list/market-select.service';
import { JackpotHomeComponent } from './jackpot-home.component';

const game: Route['loadChildren'] = () =>
  import('../../betting/jackpot/jackpot.routes').then((m) => m.jackpotJackpotRoutes);

export const jackpotHomeRoutes: Routes = [
  { path: '', pathMatch: 'full', providers: [MarketSelectService], component: JackpotHomeComponent },
  { path: 'jackpot', label: 'Jackpot', loadChildren: game },
  { path: 'szybki-zaklad', label: 'Szybki zakład', loadChildren: game },
  { path: 'losowy', label: 'Losowy', loadChildren: game },
];
