import { HttpClient } from '@angular/common/http';
import { Service, inject } from '@angular/core';
import { type Observable, catchError, throwError } from 'rxjs';
import { config } from '../../../environments/config';
import { environment } from '../../../environments/environment';
import { AppTypeService } from '../device/app-type.service';
import type { MenuEntry, MetaDocument, PromoPrematch, PromotedLeague, QuickCombination, SliderDocument } from './documents';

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

  getMenu = () => this.getJsonData<MenuEntry[]>('menu');
  getMeta = () => this.getJsonData<MetaDocument>('meta');
  getSlider = () => this.getJsonData<SliderDocument>('slider');
  getPromotedLeagues = () => this.getJsonData<PromotedLeague[]>('promoted-leagues');
  getPromoPrematches = () => this.getJsonData<PromoPrematch[]>('promo-prematches');
  getCombobox = () => this.getJsonData<QuickCombination[]>('combobox');
}
