import type { HttpHeaders, HttpResponse } from '@angular/common/http';
import { signal } from '@angular/core';
import { type Observable, firstValueFrom } from 'rxjs';
import { BaseService } from './base.service';
import { Config } from './addresses';

/**
 * Base class of the services that send requests to the sportsbook's "_api/v1/". Long lists are loaded in blocks of
 * several pages.
 */
export abstract class BaseApiService extends BaseService {
  protected readonly offerUrl = Config.BASE_API_OFFER_URL;
  protected readonly betslipUrl = Config.BASE_API_BETSLIP_URL;
  protected readonly systemUrl = Config.BASE_API_SYSTEM_URL;
  protected readonly resultsCenterUrl = Config.BASE_API_RESULTS_CENTER_URL;
  protected readonly jackpotUrl = Config.BASE_API_JACKPOT_URL;

  readonly rangeSize = 60;
  rangeOffset?: number;
  /** Number of rows on each page. Must be set before the first page is requested. */
  itemsPerPage?: number;
  pagesPerRange?: number;
  /** True if the loaded block of rows is outdated. */
  isDirty = false;
  /** True if the requested page isn't in the loaded block of rows. */
  isRangeOffsetChanged = false;
  private readonly total = signal(0);
  private wantedOffset = 0;
  private pageRequest = 0;

  constructor() {
    super();
    this.url += Config.BASE_API_URL;
  }

  /** Number of rows in the whole list. Backed by a signal, so templates may read it. */
  get totalItemsCount(): number {
    return this.total();
  }
  set totalItemsCount(count: number) {
    this.total.set(count);
  }

  /**
   * Value of the `Range` header for the block that contains the requested page. The server expects no unit before the
   * "=".
   */
  getRangeValue(unit = ''): string {
    const first = this.wantedOffset * this.rangeSize;
    return `${unit}=${first}-${first + this.rangeSize - 1}`;
  }

  /**
   * Prepares a request for the block of 60 rows that contains this page. Despite the method's name, `rangeOffset`
   * changes only when the block has arrived.
   */
  setRangeOffset(page: number): void {
    if (!this.itemsPerPage) throw new Error('define itemsPerPage in service');
    this.pagesPerRange = this.rangeSize / this.itemsPerPage;
    this.wantedOffset = Math.floor(page / this.pagesPerRange);
    this.isRangeOffsetChanged = this.wantedOffset !== this.rangeOffset;
  }

  getTotalItemsCount(headers: HttpHeaders): void {
    this.totalItemsCount = Number(headers.get('Content-Range')?.split('/')[1]) || 0;
  }

  /**
   * Returns the rows of a page, after loading the block of 60 rows that contains them if necessary. Returns undefined
   * if another page was requested in the meantime.
   */
  protected async readPage<Row>(
    page: number,
    block: Row[],
    read: (range: string) => Observable<HttpResponse<Row[]>>,
    arrange: (block: Row[]) => void = () => undefined,
  ): Promise<{ block: Row[]; rows: Row[] } | undefined> {
    this.setRangeOffset(page);
    const request = ++this.pageRequest;
    if (this.isDirty || this.isRangeOffsetChanged) {
      const answer = await firstValueFrom(read(this.getRangeValue())).catch((error: unknown) => ({ error }));
      if (request !== this.pageRequest) return undefined;
      if ('error' in answer) return this.handleError(answer.error);
      if (!Array.isArray(answer.body)) return this.handleError(new Error('The sportsbook sent no list'));
      block = answer.body;
      arrange(block);
      this.getTotalItemsCount(answer.headers);
      this.rangeOffset = this.wantedOffset;
      this.isDirty = this.isRangeOffsetChanged = false;
    }
    return { block, rows: this.cutPage(page, block) };
  }

  private cutPage<Row>(page: number, block: Row[]): Row[] {
    const first = (page - (this.rangeOffset ?? 0) * (this.pagesPerRange ?? 1)) * (this.itemsPerPage ?? 0);
    return block.slice(first, first + (this.itemsPerPage ?? 0));
  }
}
