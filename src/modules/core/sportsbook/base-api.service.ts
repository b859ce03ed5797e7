import type { HttpHeaders } from '@angular/common/http';
import { BaseService } from './base.service';
import { Config } from './config';
import { notBuilt } from '../not-built';

/** Base of the clients below "_api/v1/". Long lists come in blocks of 60 rows, out of which screens cut their pages. */
export abstract class BaseApiService extends BaseService {
  protected readonly offerUrl = Config.BASE_API_OFFER_URL;
  protected readonly betslipUrl = Config.BASE_API_BETSLIP_URL;
  protected readonly systemUrl = Config.BASE_API_SYSTEM_URL;
  protected readonly resultsCenterUrl = Config.BASE_API_RESULTS_CENTER_URL;
  protected readonly jackpotUrl = Config.BASE_API_JACKPOT_URL;

  readonly rangeSize = 60;
  rangeOffset?: number;
  /** Set by the screen before it asks for its first page. */
  itemsPerPage?: number;
  pagesPerRange?: number;
  isDirty = false;
  isRangeOffsetChanged = false;
  totalItemsCount = 0;

  constructor() {
    super();
    this.url += Config.BASE_API_URL;
  }

  getRangeValue(unit = ''): string {
    return notBuilt(unit);
  }
  setRangeOffset(page: number): void {
    notBuilt(page);
  }
  getTotalItemsCount(headers: HttpHeaders): void {
    notBuilt(headers);
  }
}
