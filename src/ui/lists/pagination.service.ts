import { Service, signal } from '@angular/core';
import { MessageBaseService } from '../../core/messages/message-base.service';

/**
 * The state of one pagination bar. `getMessage()` emits the index of each page that the user chooses. With more than
 * `MAX_PAGES` pages, the bar has a gap.
 */
@Service()
export class PaginationService extends MessageBaseService<string> {
  readonly MAX_PAGES = 6;
  private readonly current = signal(0);
  private readonly total = signal(0);
  private tapsMoveHighlight = true;

  get currentPage(): number {
    return this.current();
  }
  get totalPages(): number {
    return this.total();
  }
  get pages(): unknown[] {
    return buttons(this.totalPages);
  }
  get pagesLeft(): unknown[] {
    return this.hasWindows ? buttons(this.isAboveHalf ? 1 : this.MAX_PAGES - 1) : [];
  }
  get pagesRight(): unknown[] {
    return this.hasWindows ? buttons(this.isAboveHalf ? this.MAX_PAGES - 1 : 1) : [];
  }
  get leftOffset(): number {
    return this.isAboveHalf ? 0 : Math.max(0, this.currentPage - 3);
  }
  get rightOffset(): number {
    const last = this.totalPages - 1;
    return this.isAboveHalf ? Math.min(this.currentPage - 3, last - this.MAX_PAGES + 2) : last;
  }

  showPage(index: number): void {
    this.tapsMoveHighlight = false;
    this.current.set(index);
  }

  setPages(count: number): void {
    this.current.set(0);
    this.total.set(Math.ceil(count));
  }

  setPage(index: number): void {
    if (index < 0 || index > this.totalPages - 1) return;
    if (this.tapsMoveHighlight) this.current.set(index);
    this.sendMessage(`${index}`);
  }

  private get hasWindows(): boolean {
    return this.totalPages > this.MAX_PAGES;
  }
  private get isAboveHalf(): boolean {
    return this.currentPage > this.totalPages / 2;
  }
}

const buttons = (count: number): unknown[] => Array.from({ length: count });
