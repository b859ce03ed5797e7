import type { HttpHeaders, HttpResponse } from '@angular/common/http';
import { signal } from '@angular/core';
import { type Observable, firstValueFrom } from 'rxjs';
import { BaseService } from './base.service';
import { Config } from './addresses';

/** Base of the clients below "_api/v1/". Long lists come in blocks of 60 rows, out of which screens cut their pages. */
export abstract class BaseApiService extends BaseService {
  protected readonly offerUrl = Config.BASE_API_OFFER_URL;
  protected readonly betslipUrl = Config.BASE_API_BETSLIP_URL;
  protected readonly systemUrl = Config.BASE_API_SYSTEM_URL;
  protected readonly resultsCenterUrl = Config.BASE_API_RESULTS_CENTER_URL;
  protected readonly jackpotUrl = Config.BASE_API_JACKPOT_URL;

  readonly rangeSize = 60;
  rangeOffset?: number;
  /** How many rows a page of the list has; the screen sets it before it asks for its first page. */
  itemsPerPage?: number;
  pagesPerRange?: number;
  /** True when the block of rows in memory is to be read again. */
  isDirty = false;
  /** True when the page asked for lies in another block of rows than the one in memory. */
  isRangeOffsetChanged = false;
  private readonly total = signal(0);
  private wantedOffset = 0;
  private pageRequest = 0;

  constructor() {
    super();
    this.url += Config.BASE_API_URL;
  }

  /** Length of the whole list, for pagers; views may read it. */
  get totalItemsCount(): number {
    return this.total();
  }
  set totalItemsCount(count: number) {
    this.total.set(count);
  }

  /** The `Range` header for the block of rows that holds the wanted page. The server expects no unit before the "=". */
  getRangeValue(unit = ''): string {
    const first = this.wantedOffset * this.rangeSize;
    return `${unit}=${first}-${first + this.rangeSize - 1}`;
  }

  /**
   * Finds the block of rows with the wanted page. The block in memory keeps its number until the new one has arrived.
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
   * Rows of a page, cut out of the block in memory or out of the one that is read for it. Gives nothing when another
   * page was asked for before the answer came; a failed read changes nothing, so the next request asks again.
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
