import { type Observable, Subject } from 'rxjs';
import type { InboxMessage } from '../../records/inbox.model';
import type { Paged } from '../../records/paged.model';

/** Page numbers of the inbox: the current page, its neighbours and the last page. */
export class InboxPaginator {
  readonly PAGINATION_ITEMS_PER_PAGE = 10;
  messagesCount = 0;
  maxPage = 0;
  /** Number of the page that was requested last. It may still be loading. */
  currentPage = 1;
  /** Number of the page whose messages are on the screen. */
  shownPage = 1;
  nextPage?: number;
  previousPage?: number;
  private readonly opened = new Subject<number>();

  insertData({ count, next, previous }: Omit<Paged<InboxMessage>, 'results' | 'paginate_by'>): void {
    this.messagesCount = count;
    this.shownPage = this.currentPage;
    this.maxPage = Math.ceil(count / this.PAGINATION_ITEMS_PER_PAGE);
    this.nextPage = pageOf(next);
    this.previousPage = pageOf(previous);
  }

  setOpenPage(page: number): void {
    this.currentPage = page;
    this.opened.next(page);
  }

  /** Emits the number of each inbox page that is opened after subscribing. */
  openPage(): Observable<number> {
    return this.opened;
  }
}

/** Takes the page number from the end of the inbox service's link to the previous or next page. */
const pageOf = (link: string | null): number | undefined =>
  link ? Number(link.slice(link.lastIndexOf('=') + 1)) : undefined;
