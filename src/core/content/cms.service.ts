import { HttpClient, HttpErrorResponse } from '@angular/common/http';
import { Service, inject } from '@angular/core';
import { type MonoTypeOperatorFunction, type Observable, catchError, map, mergeMap, of, throwError } from 'rxjs';
import { config } from '../../environments/config';
import { environment } from '../../environments/environment';
import { AppTypeService } from '../device/app-type.service';
import { RegulationsType } from '../../records/account.enums';
import type * as documents from './documents';

const recordsOf = <T extends object>(list: unknown): T[] =>
  Array.isArray(list) ? list.filter((entry): entry is T => !!entry && typeof entry === 'object') : [];

/**
 * Replaces a missing content document (404) with `none`. If it counted as a failure, some pages would request it
 * forever.
 */
const orNone = <T>(none: T): MonoTypeOperatorFunction<T> =>
  catchError((error: unknown) =>
    error instanceof HttpErrorResponse && error.status === 404 ? of(none) : throwError(() => error),
  );

/** Loads the operator's content documents. Each call sends a new request. */
@Service()
export class CmsService {
  private readonly http = inject(HttpClient);
  private readonly appTypeService = inject(AppTypeService);

  getJsonData<T>(key: string, isWhole: (document: unknown) => boolean = () => true): Observable<T> {
    const folder = `${environment.gatewaysUrl.cms}${config.locale}/${environment.cms.jsonPath}`;
    const address = `${folder}/${this.appTypeService.appTypeForCmsJson}-${key}.json`;
    return this.http.get<T>(address).pipe(
      mergeMap((document) => (isWhole(document) ? of(document) : throwError(() => 'not a list'))),
      catchError((error: unknown) => {
        console.error(`cannot load json file: ${address}`);
        return throwError(() => error);
      }),
    );
  }

  /** Loads a content document that must be a list, and fails if it isn't. Entries that aren't objects are left out. */
  private getEntries<T extends object>(key: string): Observable<T[]> {
    return this.getJsonData<unknown>(key, Array.isArray).pipe(map((entries) => recordsOf<T>(entries)));
  }

  getMenu = () => this.getEntries<documents.MenuEntry>('menu').pipe(orNone<documents.MenuEntry[]>([]));
  getMeta = () => this.getJsonData<documents.MetaDocument>('meta');
  getSlider = () => this.getJsonData<documents.SliderDocument>('slider').pipe(orNone({}));
  getPromotedLeagues = () =>
    this.getJsonData<documents.PromotedLeague[]>('promoted-leagues').pipe(orNone<documents.PromotedLeague[]>([]));
  getPromoPrematches = () => this.getJsonData<documents.PromoPrematch[]>('promo-prematches');
  getCombobox = () => this.getJsonData<documents.QuickCombination[]>('combobox');
  getPaymentsDescriptions = () => this.getJsonData<documents.PaymentDescription[] | null>('payments');
  getPaymentsBonuses = () => this.getJsonData<documents.PaymentBonus[]>('payments-bonuses');
  getPromotions = () => this.getEntries<documents.CmsPromotion>('promotions');
  getQvPoints = () => this.getEntries<documents.CmsPointsItem>('qv-points');
  getAboutUs = () => this.getEntries<documents.CmsContent>('about-us');
  getHelpFaq = () => this.getEntries<documents.CmsFaqEntry>('help');
  getFaq = () =>
    this.getEntries<documents.CmsFaqCategory>('faq').pipe(
      map((categories) =>
        categories.map((one) => ({ ...one, content: recordsOf<documents.CmsFaqEntry>(one.content) })),
      ),
    );
  getHowToPlay = () => this.getEntries<documents.CmsContent>('how-to-play');
  getPrivacyPolicy = () => this.getEntries<documents.CmsPageItem>('privacy-policy');
  getRegulationsAmendments = () => this.getEntries<documents.CmsAmendment>('amendments');
  getResponsibleGaming = () => this.getEntries<documents.CmsPageItem>('responsible-gaming');
  getCashout = () => this.getEntries<documents.CmsCashoutItem>('cashout');
  getAdventCalendar = () => this.getEntries<documents.CmsAdventCalendarBox>('calendar');
  getAdventCalendarContent = () => this.getEntries<documents.CmsAdventCalendarContent>('calendar-content');
  getRegulations = (type: RegulationsType) =>
    this.getEntries<documents.CmsPageItem>(type === RegulationsType.special ? 'regulations-special' : 'regulations');
}
