import { Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router, RouterLink } from '@angular/router';
import { map, merge, tap } from 'rxjs';
import { reading } from '../../core/requests/loaded';
import { refreshOnReturn } from '../../session/refresh-on-return';
import { LoadingStateComponent } from '../../ui/views/loading-state.component';
import { TapOnceDirective } from '../../ui/views/tap-once.directive';
import { pageIn } from '../pages/player-pages';
import { InboxService } from './inbox.service';
import { StripTagsPipe } from './strip-tags.pipe';

@Component({
  selector: 'inbox-page',
  imports: [LoadingStateComponent, RouterLink, StripTagsPipe, TapOnceDirective],
  templateUrl: './inbox-page.component.html',
  styleUrls: ['../pages/page.css', './inbox-page.component.css'],
})
export class InboxPageComponent {
  private readonly inboxService = inject(InboxService);
  private readonly router = inject(Router);
  private readonly route = inject(ActivatedRoute);
  private readonly paginator = this.inboxService.inboxPaginator;

  /**
   * Number of the current page in the list of messages. If the player opens the inbox and the URL has no page number,
   * the inbox shows the page that he visited last. If the inbox is already open, a URL without a page number leads to
   * page 1.
   */
  private readonly page$ = this.route.queryParamMap.pipe(
    map((query, index) => (query.has('page') || index ? pageIn(query.get('page')) : this.paginator.currentPage)),
    tap((page) => this.paginator.setOpenPage(page)),
  );
  protected readonly reads = reading({
    params: merge(this.page$, this.inboxService.shouldReloadMessages()).pipe(map(() => this.paginator.currentPage)),
    read: (page) => this.inboxService.readPage(page),
    isSameList: () => true,
  });
  /** Messages on the current page; null until they have loaded. */
  protected readonly messages = toSignal(this.inboxService.getMessagesCached());
  /** Page numbers for the pagination. They change when a page has loaded, not when it is requested. */
  protected readonly pager = computed(() => {
    this.messages();
    const { shownPage, maxPage, nextPage, previousPage } = this.paginator;
    return { shownPage, maxPage, nextPage, previousPage };
  });

  constructor() {
    refreshOnReturn(() => this.reads.reload());
  }

  openPage(page?: number): void {
    if (page) void this.router.navigate([], { relativeTo: this.route, queryParams: { page } });
  }
}
