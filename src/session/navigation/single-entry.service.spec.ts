import { Location } from '@angular/common';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { of } from 'rxjs';
import { initialRouterState } from '../../core/router-state/router-state';
import { RouterStore } from '../../core/router-state/router-store.service';
import { NavigationDirectionTypes } from '../../records/app.enums';
import { NavigationDirectionService } from './navigation-direction.service';
import { SingleEntryService } from './single-entry.service';

const crumb = (...routerParams: string[]) => ({ label: '', routerPath: '/p/', routerParams });
const state = { ...initialRouterState, breadcrumb: [crumb(), crumb('5', 'a'), crumb('5', '6', 'a', 'b')] };

it.each([
  [NavigationDirectionTypes.forwardByRouter, ['open']],
  [NavigationDirectionTypes.backByBrowserButton, ['back']],
  [NavigationDirectionTypes.backByBreadcrumb, ['announce', '/p/', '5', 'a']],
])('a list with a single entry is skipped (%s)', async (direction, expected) => {
  const steps: unknown[] = [];
  const getDirection = () => of(direction);
  TestBed.configureTestingModule({
    providers: [
      { provide: RouterStore, useValue: { select: (read: (all: typeof state) => unknown) => of(read(state)) } },
      { provide: Location, useValue: { back: () => steps.push('back') } },
      { provide: Router, useValue: { navigate: (commands: unknown[]) => steps.push(...commands) } },
      {
        provide: NavigationDirectionService,
        useValue: { getDirection, setNavigateFromBreadcrumb: () => steps.push('announce') },
      },
    ],
  });
  await TestBed.inject(SingleEntryService).pass(() => steps.push('open'));
  expect(steps).toEqual(expected);
});
