import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { Router } from '@angular/router';
import { BehaviorSubject, of } from 'rxjs';
import { type AppRouterState, initialRouterState } from '../../core/router-state/router-state';
import { RouterStore } from '../../core/router-state/router-store.service';
import { CmsService } from '../../core/content/cms.service';
import { MatchesService } from '../store/matches.service';
import { SportsGroupsService } from '../store/sports-groups.service';
import { OldUrlRedirectorService } from './old-url-redirector.service';
import { PageName } from './page-name';
import { SeoMetaService, replacePlaceholders } from './seo-meta.service';

const groups = [
  { id: 1, name: 'Piłka nożna' },
  { id: 2, name: 'Polska' },
  { id: 3, name: 'Ekstraklasa' },
];

/** Sets the router's state to this page. Match 9 has two teams, every other match has a single participant. */
function setUp(page: Partial<AppRouterState>) {
  const state = { ...initialRouterState, ...page };
  const participants = (id: number) => (id === 9 ? { home: 'Żubry', away: 'Fala' } : { home: 'Wyścig' });
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      {
        provide: RouterStore,
        useValue: { select: (selector: (state: AppRouterState) => unknown) => new BehaviorSubject(selector(state)) },
      },
      { provide: SportsGroupsService, useValue: { getFlattenedData: () => new BehaviorSubject(groups) } },
      {
        provide: MatchesService,
        useValue: { getMatchById: (id: number) => Promise.resolve({ participants: participants(id) }) },
      },
      { provide: CmsService, useValue: { getMeta: () => of({ '/pl/promocje': { title: 'Promocje na dziś' } }) } },
    ],
  });
}
const turn = () => new Promise((resolve) => setTimeout(resolve));

describe('OldUrlRedirectorService', () => {
  it.each([
    {
      subPage: 'pre-matches',
      params: ['1', '2', '3'],
      to: ['/p/', '1', '2', '3', 'pilka nozna', 'polska', 'ekstraklasa'],
    },
    {
      subPage: 'pre-matches',
      params: ['1', '2', '3', '9'],
      to: ['/p/', '1', '2', '3', 9, 'pilka nozna', 'polska', 'ekstraklasa', 'zubry-vs-fala'],
    },
    { subPage: 'live', params: ['1', '8'], to: ['/p/', '1', 8, 'pilka nozna', 'wyscig'] },
    { subPage: 'live', params: ['1', 'pilka-nozna'], to: null },
    { subPage: 'live', params: ['7'], to: null },
    { subPage: 'results', params: ['1'], to: null },
    { subPage: 'live', params: [], to: null },
  ])('redirects $subPage $params to $to', async ({ subPage, params, to }) => {
    setUp({ subPage, lastBreadcrumb: { routerPath: '/p/', routerParams: params } });
    const navigate = vi.spyOn(TestBed.inject(Router), 'navigate').mockResolvedValue(true);
    TestBed.inject(OldUrlRedirectorService);
    await turn();
    expect(navigate.mock.calls.map(([commands]) => commands)).toEqual(to ? [to] : []);
  });
});

describe('SeoMetaService', () => {
  const texts = ['title-for-sport-level', 'title-for-league-level', 'title-for-event', 'description-for-event'].map(
    (label) => ({ label, name: `${label}: %sport% %league% %event%` }),
  );

  it.each([
    {
      url: '/pl/live/single/1/pilka',
      subPage: 'live',
      params: ['1', 'pilka nozna'],
      title: 'title-for-sport-level: Piłka nożna %event%',
    },
    {
      url: '/pl/x/1/2/3/a/b/c',
      subPage: 'pre-matches',
      params: ['1', '2', '3', 'pilka nozna', 'polska', 'nowa'],
      title: 'title-for-league-level: Piłka nożna nowa %event%',
    },
    {
      url: '/pl/x/1/2/3/9/a/b/c/d',
      subPage: 'pre-matches',
      params: ['1', '2', '3', '9', 'a', 'b', 'c', 'd'],
      title: 'title-for-event: %sport% %league% Żubry vs Fala',
    },
    { url: '/pl/wyniki(modal:login)?a=1', subPage: 'results', params: [], title: 'Wyniki | Quorva' },
    { url: '/pl/promocje(modal:login)?a=1', subPage: 'content', params: [], title: 'Promocje na dziś' },
  ])('sets the title for $url', async ({ url, subPage, params, title }) => {
    const crumb = { label: 'Wyniki', routerPath: '', routerParams: params };
    setUp({ url, subPage, breadcrumb: [crumb], lastBreadcrumb: crumb });
    document.title = 'Quorva';
    TestBed.inject(SeoMetaService).initMetaForSport(texts);
    await turn();
    expect(document.title).toBe(title);
  });

  it("uses a page's own name as its title, never the words of its address", async () => {
    const crumb = (label: string, ...routerParams: string[]) => ({ label, routerPath: '', routerParams });
    setUp({ url: '/pl/wyniki/5/pilka', breadcrumb: [crumb('Wyniki'), crumb('pilka', '5', 'pilka')] });
    document.title = 'Quorva';
    TestBed.inject(SeoMetaService);
    await turn();
    expect(document.title).toBe('Wyniki | Quorva');
    TestBed.inject(PageName).next('Piłka nożna');
    expect(document.title).toBe('Piłka nożna | Quorva');
  });

  it('fills every placeholder of a template, and inserts the values literally', () => {
    expect(replacePlaceholders('%site% - %sport% - %sport%', { sport: '$& Tenis' })).toBe(
      `${location.hostname} - $& Tenis - $& Tenis`,
    );
  });
});
