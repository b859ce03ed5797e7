import { Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Meta, Title } from '@angular/platform-browser';
import { NavigationEnd, Router, UrlSerializer } from '@angular/router';
import {
  BehaviorSubject,
  EMPTY,
  catchError,
  combineLatest,
  filter,
  firstValueFrom,
  startWith,
  switchMap,
  take,
} from 'rxjs';
import { pageOf } from '../../core/dialogs/dialog-address';
import type { AppRouterState } from '../../core/router-state/router-state';
import { RouterStore } from '../../core/router-state/router-store.service';
import { CmsService } from '../../core/content/cms.service';
import type { MetaDocument } from '../../core/content/documents';
import { HelperService } from '../../core/text/helper.service';
import type { Participants } from '../../records/match.model';
import { MatchesService } from '../store/matches.service';
import { SportsGroupsService } from '../store/sports-groups.service';
import { PageName } from './page-name';

/** Template for a page's title or description. `name` is the text, `label` tells where it is used. */
export interface MetaText {
  label: string;
  name: string;
}

/**
 * Where the ids are in an address. For example, the address of live match 12 in sport 5 starts with
 * "/pl/zaklady-na-zywo/widok-pojedynczy/5/12". `groups` is how many ids come before the match's id.
 */
const SECTIONS: Partial<Record<string, { slashesBeforeIds: number; groups: number }>> = {
  'pre-matches': { slashesBeforeIds: 3, groups: 3 },
  live: { slashesBeforeIds: 4, groups: 1 },
};
const GROUP_TITLES = ['title-for-sport-level', 'title-for-region-level', 'title-for-league-level'];

/** Fills a text template: "%site%" becomes the page's host, "%sport%" the value named `sport`, and so on. */
export function replacePlaceholders(template: string, values: Record<string, string>): string {
  return Object.entries(values).reduce(
    (text, [key, value]) => text.replaceAll(`%${key}%`, () => value),
    template.replaceAll('%site%', location.hostname),
  );
}

/**
 * Sets the page's title and description: the operator's own texts for the address or, without them, texts generated
 * from the sport, event or page shown.
 */
@Service()
export class SeoMetaService {
  private readonly title = inject(Title);
  private readonly meta = inject(Meta);
  private readonly matchesService = inject(MatchesService);
  private readonly sportsGroupsService = inject(SportsGroupsService);
  private readonly helperService = inject(HelperService);
  private readonly routerStore = inject(RouterStore);
  private readonly pageName = inject(PageName);
  private readonly serializer = inject(UrlSerializer);

  readonly defaultTitle = this.getTitle();
  readonly defaultDescription = this.getDescription();
  private readonly sportTexts = new BehaviorSubject<readonly MetaText[]>([]);
  private page?: AppRouterState;

  constructor() {
    const document = inject(CmsService)
      .getMeta()
      .pipe(
        catchError(() => EMPTY),
        startWith<MetaDocument>({}),
      );
    // The title is set only after the navigation has ended. If a guard refuses the new page, the old page must keep its
    // title.
    const opened = inject(Router).events.pipe(
      filter((event) => event instanceof NavigationEnd),
      startWith(null),
      switchMap(() => this.routerStore.select((state) => state).pipe(take(1))),
    );
    combineLatest([document, opened, this.sportTexts, this.pageName])
      .pipe(takeUntilDestroyed())
      .subscribe(([document, page, texts]) => {
        this.page = page;
        const url = pageOf(this.serializer, page.url ?? '');
        if (!document[url] && texts.length && SECTIONS[page.subPage ?? ''])
          void this.generateMetaForSport(url, texts, page).catch(() => this.page === page && this.setDefault());
        else this.setSeoData(document, url);
      });
  }

  /** Sets the templates for the titles and descriptions of sport and event pages. */
  initMetaForSport(texts: readonly MetaText[]): void {
    this.sportTexts.next(texts);
  }

  setSeoData(document: MetaDocument, url: string): void {
    const entry = document[url];
    if (!entry) this.setDefault();
    else {
      this.setTitle(entry.title);
      this.setDescription(entry.description);
    }
  }
  setDefault(): void {
    // Breadcrumb entries with route parameters are skipped: their label is an id or a part of the URL, not a readable
    // name.
    const name =
      this.pageName.value ?? this.page?.breadcrumb.findLast(({ routerParams }) => !routerParams.length)?.label;
    this.setTitle([name, this.defaultTitle].filter(Boolean).join(' | '));
    this.setDescription(this.defaultDescription);
  }

  getTitle(): string {
    return this.title.getTitle();
  }
  setTitle(text: string): void {
    this.title.setTitle(text);
  }
  getDescription(): string {
    return this.meta.getTag('name="description"')?.content ?? '';
  }
  setDescription(content: string): void {
    this.meta.updateTag({ name: 'description', content });
  }

  translate(label: string, texts: readonly MetaText[]): string {
    return texts.find((text) => text.label === label)?.name ?? '';
  }

  /** Returns the proper names of sports, regions and leagues from their spelling in an address. */
  async getSportsGroupsNames(words: readonly string[]): Promise<string[]> {
    const groups = await firstValueFrom(this.sportsGroupsService.getFlattenedData().pipe(filter((all) => !!all)));
    return words.map((word) => groups.find(({ name }) => this.helperService.stringToUrl(name) === word)?.name ?? word);
  }

  async generateMetaForSport(url: string, texts: readonly MetaText[], page: AppRouterState): Promise<void> {
    const { slashesBeforeIds, groups } = SECTIONS[page.subPage ?? ''] ?? { slashesBeforeIds: 0, groups: 0 };
    const parts = this.helperService.removeNamesFromUrlParts(url.split('/').slice(slashesBeforeIds), page.subPage);
    const words = page.lastBreadcrumb?.routerParams?.filter((param) => !this.helperService.isNumeric(param)) ?? [];
    const isEvent = parts.length > groups;
    const [names, match] = await Promise.all([
      this.getSportsGroupsNames(words),
      isEvent ? this.matchesService.getMatchById(Number(parts.at(-1))) : undefined,
    ]);
    if (this.page !== page) return;
    if (isEvent) this.setEventTitleAndDescription(match?.participants, names, texts);
    else this.setSportsGroupTitleAndDescription(names, texts);
  }

  setSportsGroupTitleAndDescription(names: readonly string[], texts: readonly MetaText[]): void {
    const [sport = '', region = '', league = ''] = names;
    const title = GROUP_TITLES[names.length - 1];
    if (title) this.setTitle(replacePlaceholders(this.translate(title, texts), { sport, region, league }));
    else this.setDefault();
    this.setDescription(this.translate('description-for-sportgroup', texts));
  }

  setEventTitleAndDescription(
    participants: Participants | undefined,
    [sport = '']: readonly string[],
    texts: readonly MetaText[],
  ): void {
    const event = [participants?.home, participants?.away].filter(Boolean).join(' vs ');
    this.setTitle(replacePlaceholders(this.translate('title-for-event', texts), { event }));
    this.setDescription(replacePlaceholders(this.translate('description-for-event', texts), { event, sport }));
  }
}
