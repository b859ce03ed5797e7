import { DestroyRef, Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Meta, Title } from '@angular/platform-browser';
import { combineLatest, filter, firstValueFrom } from 'rxjs';
import { selectLastRouterParams, selectUrl, selectUrlAndSubPage } from '../../core/router-state/router-selectors';
import { RouterStore } from '../../core/router-state/router-store.service';
import { CmsService } from '../../core/content/cms.service';
import type { MetaDocument } from '../../core/content/documents';
import { HelperService } from '../../core/device/helper.service';
import type { Match } from '../../records/match.model';
import { MatchesService } from '../store/matches.service';

/** A text template by its label. */
export interface MetaText {
  label: string;
  name: string;
}

/** Where the ids begin among an address's parts, and how many of them name sports groups. */
const SECTIONS: Partial<Record<string, { first: number; groups: number }>> = {
  'pre-matches': { first: 3, groups: 3 },
  live: { first: 4, groups: 1 },
};
const GROUP_TITLES = ['title-for-sport-level', 'title-for-region-level', 'title-for-league-level'];

/** Puts the page's host and the given values in place of "%site%" and the values' keys. */
export function replacePlaceholders(template: string, values: Record<string, string>): string {
  return Object.entries(values).reduce(
    (text, [key, value]) => text.replaceAll(`%${key}%`, () => value),
    template.replaceAll('%site%', location.hostname),
  );
}

/** Title and description of the page: from the operator's document, or made from the event that is shown. */
@Service()
export class SeoMetaService {
  private readonly title = inject(Title);
  private readonly meta = inject(Meta);
  private readonly matchesService = inject(MatchesService);
  private readonly helperService = inject(HelperService);
  private readonly routerStore = inject(RouterStore);
  private readonly destroyRef = inject(DestroyRef);

  readonly defaultTitle = this.getTitle();
  readonly defaultDescription = this.getDescription();
  private sportsGroupsNames: string[] = [];

  constructor() {
    combineLatest([inject(CmsService).getMeta(), this.routerStore.select(selectUrl)])
      .pipe(takeUntilDestroyed())
      .subscribe({
        next: ([document, url]) => this.setSeoData(document, url ?? ''),
        error: () => this.setDefault(),
      });
  }

  /** From now on, sport and event pages get titles made from these texts. */
  initMetaForSport(texts: readonly MetaText[]): void {
    this.routerStore
      .select(selectUrlAndSubPage)
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe(({ url, subPage = '' }) => {
        if (SECTIONS[subPage]) void this.generateMetaForSport(url ?? '', texts, subPage);
        else this.setDefault();
      });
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
    this.setTitle(this.defaultTitle);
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

  async getSportsGroupsNames(): Promise<string[]> {
    const params = await firstValueFrom(
      this.routerStore.select(selectLastRouterParams).pipe(filter((params) => !!params)),
    );
    return (this.sportsGroupsNames = params.filter((param) => !this.helperService.isNumeric(param)));
  }

  async generateMetaForSport(url: string, texts: readonly MetaText[], subPage: string): Promise<void> {
    const { first, groups } = SECTIONS[subPage] ?? { first: 0, groups: 0 };
    const parts = this.helperService.removeNamesFromUrlParts(url.split('/').slice(first), subPage);
    await this.getSportsGroupsNames();
    if (parts.length > groups) await this.setEventTitleAndDescription(Number(parts.at(-1)), texts);
    else this.setSportsGroupTitleAndDescription(texts);
  }

  setSportsGroupTitleAndDescription(texts: readonly MetaText[]): void {
    const [sport = '', region = '', league = ''] = this.sportsGroupsNames;
    const title = GROUP_TITLES[this.sportsGroupsNames.length - 1];
    if (title) this.setTitle(replacePlaceholders(this.translate(title, texts), { sport, region, league }));
    else this.setDefault();
    this.setDescription(this.translate('description-for-sportgroup', texts));
  }

  async setEventTitleAndDescription(id: number, texts: readonly MetaText[]): Promise<void> {
    const { participants } = (await this.matchesService.getMatchById(id)) as Partial<Match>;
    const event = [participants?.home, participants?.away].filter(Boolean).join(' vs ');
    const sport = this.sportsGroupsNames[0] ?? '';
    this.setTitle(replacePlaceholders(this.translate('title-for-event', texts), { event }));
    this.setDescription(replacePlaceholders(this.translate('description-for-event', texts), { event, sport }));
  }
}
