import { HttpClient } from '@angular/common/http';
import { Service, inject } from '@angular/core';
import { type Observable, catchError, throwError } from 'rxjs';
import { config } from '../../environments/config';
import { environment } from '../../environments/environment';
import { AppTypeService } from '../device/app-type.service';
import { RegulationsType } from '../../records/account.enums';
import type * as documents from './documents';

/** Reads the operator's documents, anew at every call. */
@Service()
export class CmsService {
  private readonly http = inject(HttpClient);
  private readonly appTypeService = inject(AppTypeService);

  getJsonData<T>(key: string): Observable<T> {
    const folder = `${environment.gatewaysUrl.cms}${config.locale}/${environment.cms.jsonPath}`;
    const address = `${folder}/${this.appTypeService.appTypeForCmsJson}-${key}.json`;
    return this.http.get<T>(address).pipe(
      catchError((error: unknown) => {
        console.error(`cannot load json file: ${address}`);
        return throwError(() => error);
      }),
    );
  }

  getMenu = () => this.getJsonData<documents.MenuEntry[]>('menu');
  getMeta = () => this.getJsonData<documents.MetaDocument>('meta');
  getSlider = () => this.getJsonData<documents.SliderDocument>('slider');
  getPromotedLeagues = () => this.getJsonData<documents.PromotedLeague[]>('promoted-leagues');
  getPromoPrematches = () => this.getJsonData<documents.PromoPrematch[]>('promo-prematches');
  getCombobox = () => this.getJsonData<documents.QuickCombination[]>('combobox');
  getPaymentsDescriptions = () => this.getJsonData<documents.PaymentDescription[] | null>('payments');
  getPaymentsBonuses = () => this.getJsonData<documents.PaymentBonus[]>('payments-bonuses');
  getPromotions = () => this.getJsonData<documents.Promotion[]>('promotions');
  getQvPoints = () => this.getJsonData<documents.LoyaltyPage[]>('qv-points');
  getAboutUs = () => this.getJsonData<documents.PageContent[]>('about-us');
  getHelpFaq = () => this.getJsonData<documents.Question[]>('help');
  getFaq = () => this.getJsonData<documents.QuestionCategory[]>('faq');
  getHowToPlay = () => this.getJsonData<documents.PageContent[]>('how-to-play');
  getPrivacyPolicy = () => this.getJsonData<documents.TitledContent[]>('privacy-policy');
  getRegulationsAmendments = () => this.getJsonData<documents.Amendment[]>('amendments');
  getResponsibleGaming = () => this.getJsonData<documents.TitledContent[]>('responsible-gaming');
  getCashout = () => this.getJsonData<documents.CashoutPage[]>('cashout');
  getAdventCalendar = () => this.getJsonData<documents.CalendarWindow[]>('calendar');
  getAdventCalendarContent = () => this.getJsonData<documents.CalendarTexts[]>('calendar-content');
  getRegulations = (type: RegulationsType) =>
    this.getJsonData<documents.TitledContent[]>(
      type === RegulationsType.special ? 'regulations-special' : 'regulations',
    );
}
