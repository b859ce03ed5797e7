import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import type { Match } from '../../records/match.model';
import { SingleMatchViewService } from './single-match-view.service';

const match = {
  id: 812,
  participants: { home: 'Żubry (Karniew)', away: 'Łódź' },
  sportsGroups: [
    { id: 5, name: 'Piłka nożna' },
    { id: 50, name: 'Polska' },
    { id: 500, name: 'I liga' },
  ],
} as Match;

it.each([
  { kind: 'live', more: { isLive: true }, path: ['/en/live/single/', 5, 812, 'pilka nozna', 'zubry karniew-vs-lodz'] },
  {
    kind: 'coming',
    more: { isLive: false },
    path: ['/en/pre-matches/', 5, 50, 500, 812, 'pilka nozna', 'polska', 'i liga', 'zubry karniew-vs-lodz'],
  },
  {
    kind: 'one-sided',
    more: { isLive: true, participants: { home: 'Kto wygra' } },
    path: ['/en/live/single/', 5, 812, 'pilka nozna', 'kto wygra'],
  },
])('opens the page of a $kind match', ({ more, path }) => {
  const navigate = vi.fn();
  TestBed.configureTestingModule({ providers: [{ provide: Router, useValue: { navigate } }] });
  TestBed.inject(SingleMatchViewService).openMatch({ ...match, ...more } as Match, { fragment: 'x' });
  expect(navigate).toHaveBeenCalledExactlyOnceWith(path, { fragment: 'x' });
});
