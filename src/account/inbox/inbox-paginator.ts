import { type Observable, Subject } from 'rxjs';
import type { InboxMessage } from '../../records/inbox.model';
import type { Paged } from '../../records/paged.model';

/** Where the player is in the inbox, and where to go from there. */
export class InboxPaginator {
  readonly PAGINATION_ITEMS_PER_PAGE = 10;
  messagesCount = 0;
  maxPage = 0;
  /** The inbox page that was asked for last. */
  currentPage = 1;
  /** The inbox page whose messages are shown. */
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

  /** Emits the inbox pages that are opened from now on, not the present one. */
  openPage(): Observable<number> {
    return this.opened;
  }
}

/** The inbox service's links to the previous and the next page end in the page number. */
const pageOf = (link: string | null): number | undefined =>
  link ? Number(link.slice(link.lastIndexOf('=') + 1)) : undefined;
