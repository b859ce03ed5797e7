import { Service, inject } from '@angular/core';
import { BehaviorSubject, type Observable, Subject, map, tap } from 'rxjs';
import { environment } from '../../environments/environment';
import type { InboxMessage } from '../../records/inbox.model';
import type { Paged } from '../../records/paged.model';
import type { Command } from '../../core/requests/command';
import { HttpUserManagerService } from '../../core/requests/http-user-manager.service';
import { PlayerSession } from '../../session/player-session';
import { readExistingPage } from '../pages/player-pages';
import { requireFields } from '../../core/requests/require-fields';
import { InboxPaginator } from './inbox-paginator';

const { userApi } = environment.gatewaysUrl;
const INBOX = `${userApi}inbox/me/`;

/** Reads and deletes the operator's messages to the player, and remembers which inbox page is open. */
@Service()
export class InboxService {
  private readonly http = inject(HttpUserManagerService);
  private readonly session = inject(PlayerSession);

  readonly inboxPaginator = new InboxPaginator();
  /** Messages on the current page; null until they have loaded. */
  private readonly cached = new BehaviorSubject<readonly InboxMessage[] | null>(null);
  private readonly reloads = new Subject<void>();

  constructor() {
    this.session.changed$.subscribe(() => {
      this.inboxPaginator.currentPage = 1;
      this.inboxPaginator.insertData({ count: 0, next: null, previous: null });
      this.cached.next(null);
    });
  }

  getInboxMessages(page = 1): Observable<Paged<InboxMessage>> {
    return this.http
      .get<Paged<InboxMessage>>(INBOX, { params: { full: '1', page } })
      .pipe(this.session.forThisPlayer());
  }

  /** Loads a page of messages for the inbox. If that page no longer exists, loads the last page. */
  readPage(page: number): Observable<unknown> {
    return readExistingPage((one) => this.getInboxMessages(one).pipe(requireFields('results', 'count')), page).pipe(
      tap(({ page: existing, answer }) => {
        this.inboxPaginator.currentPage = existing;
        this.inboxPaginator.insertData(answer);
        this.setMessagesCached(answer.results);
      }),
    );
  }

  /** Adds the server's address to the link in a message, because the inbox service sends only the path. */
  getMessage(id: number | string): Observable<InboxMessage> {
    return this.http.get<InboxMessage>(`${INBOX}${id}/`).pipe(
      map((message) => (message.url ? { ...message, url: userApi + message.url } : message)),
      this.session.forThisPlayer(),
    );
  }

  deleteMessage(id: number | string): Command {
    return this.http.delete(`${INBOX}${id}/`);
  }

  setMessagesCached(messages: readonly InboxMessage[]): void {
    this.cached.next(messages);
  }
  getMessagesCached(): Observable<readonly InboxMessage[] | null> {
    return this.cached.asObservable();
  }

  setShouldReloadMessages(): void {
    this.reloads.next();
  }
  shouldReloadMessages(): Observable<void> {
    return this.reloads.asObservable();
  }
}
