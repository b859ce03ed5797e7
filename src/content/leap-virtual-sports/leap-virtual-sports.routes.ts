import type { Route, Routes } from '@angular/router';
import { VirtualSports } from '../../environments/virtual-sports.enum';
import { BreadcrumbsSubPageGuardService } from '../../session/guards/breadcrumbs-sub-page-guard.service';
import type { VirtualSportData } from './leap.service';
import { PreloadedVirtualSportsComponent } from './preloaded-virtual-sports.component';
import { VirtualSportsGuard } from './virtual-sports-guard.service';
import { VirtualSportsRootComponent } from './virtual-sports-root.component';
import { VirtualSportsComponent } from './virtual-sports.component';

const subPage = 'virtual-sports';

const game = (path: string, label: string, data: VirtualSportData): Route => ({
  path,
  label,
  component: VirtualSportsComponent,
  data: { subPage, fullscreen: true, ...data },
});

// These URLs are already in use, so they keep their Polish letters and spaces.
const games: Routes = [
  {
    ...game('', 'Wyścigi', { sportIdAttribute: 'racingId', sport: VirtualSports.Racing, fullscreen: false }),
    pathMatch: 'full',
  },
  game('wyscigi', 'Wyścigi', { sportIdAttribute: 'racingId', sport: VirtualSports.Racing }),
  game('tenis', 'Tenis', { sportIdAttribute: 'tennisId', sport: VirtualSports.Tennis }),
  game('pilka-nozna', 'Piłka nożna', { sportIdAttribute: 'footballId', sport: VirtualSports.Football }),
  game('wyscigi-na-zadanie', 'Wyścigi na żądanie', {
    sportIdAttribute: 'instantRacingId',
    sport: VirtualSports.InstantRacing,
  }),
  game('wyścigi psów', 'wyścigi psów', {
    sportIdAttribute: 'dogRaceId',
    sport: VirtualSports.DogRace,
    externalTopDisplay: true,
  }),
  game('pilka-nozna-na-zadanie ', 'Piłka nożna na żądanie ', {
    sportIdAttribute: 'instantFootballId',
    sport: VirtualSports.InstantFootball,
  }),
  {
    path: 'loteria',
    label: 'Loteria',
    component: PreloadedVirtualSportsComponent,
    data: { subPage, sport: VirtualSports.Lottery, id: 'lottery' } satisfies VirtualSportData & { subPage: string },
  },
];

const aliases: Record<string, string> = {
  racing: 'wyscigi',
  tennis: 'tenis',
  football: 'pilka-nozna',
  'instant-racing': 'wyscigi-na-zadanie',
  'dog-race': 'wyścigi psów',
  'instant-football': 'pilka-nozna-na-zadanie ',
  lottery: 'loteria',
};

export const leapVirtualSportsRoutes: Routes = [
  {
    path: '',
    component: VirtualSportsRootComponent,
    data: { subPage },
    canActivate: [BreadcrumbsSubPageGuardService],
    canActivateChild: [VirtualSportsGuard],
    children: [...games, ...Object.entries(aliases).map(([path, redirectTo]) => ({ path, redirectTo }))],
  },
];
