import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { environment } from '../../environments/environment';
import type { InboxMessage } from '../../records/inbox.model';
import { PlayerSession } from '../../session/player-session';
import { InboxService } from './inbox.service';

const INBOX = `${environment.gatewaysUrl.userApi}inbox/me/`;

describe('InboxService', () => {
  let inbox: InboxService;
  let backend: HttpTestingController;
  beforeEach(() => {
    TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
    inbox = TestBed.inject(InboxService);
    backend = TestBed.inject(HttpTestingController);
  });

  it('loads a page of messages and the numbers of the previous and the next page', async () => {
    const page = firstValueFrom(inbox.getInboxMessages(2));
    const links = { next: '/inbox/me/?full=1&page=3', previous: '/inbox/me/?full=1&page=1' };
    backend.expectOne(`${INBOX}?full=1&page=2`).flush({ count: 25, paginate_by: 10, ...links, results: [] });
    const { inboxPaginator } = inbox;
    inboxPaginator.insertData(await page);
    expect(inboxPaginator).toMatchObject({ messagesCount: 25, maxPage: 3, nextPage: 3, previousPage: 1 });
    inboxPaginator.insertData({ count: 0, next: null, previous: null });
    expect(inboxPaginator).toMatchObject({ maxPage: 0, nextPage: undefined, previousPage: undefined });
  });

  it.each([
    [undefined, undefined],
    ['a/b/', `${environment.gatewaysUrl.userApi}a/b/`],
  ])("adds the server's address to a message's link: %s", async (url, expected) => {
    const message = firstValueFrom(inbox.getMessage(7));
    backend.expectOne(`${INBOX}7/`).flush({ id: 7, url });
    expect((await message).url).toBe(expected);
  });

  it('keeps the shown messages until the player changes', () => {
    const seen: unknown[] = [];
    inbox.getMessagesCached().subscribe((list) => seen.push(list));
    const list = [{ id: 1 } as InboxMessage];
    inbox.setMessagesCached(list);
    TestBed.inject(PlayerSession).change();
    expect(seen).toEqual([null, list, null]);
  });
});
