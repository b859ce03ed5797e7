import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { lastValueFrom, of } from 'rxjs';
import type { Paged } from '../../records/paged.model';
import { AuthorizationService } from '../../session/authorization.service';
import { explainToGuests } from './player-list-state.component';
import { pageIn, readExistingPage } from './player-pages';

it.each([
  { name: 'loads the last page instead', count: 10, paginate_by: 10, asked: [3, 1] },
  { name: "doesn't loop if the list has no page size", count: 0, paginate_by: undefined as never, asked: [3] },
])('loading a page that no longer exists $name', async ({ count, paginate_by, asked }) => {
  const pages: number[] = [];
  const read = (page: number) => {
    pages.push(page);
    if (pages.length > 5) throw new Error('Asks for ever');
    return of({ count, paginate_by, results: page === 1 ? ['row'] : [] } as unknown as Paged<string>);
  };
  await lastValueFrom(readExistingPage(read, 3));
  expect(pages).toEqual(asked);
});

it('a URL without a valid page number means the first page', () => {
  expect(['3', '-4', '1.5', 'x', '0', null].map(pageIn)).toEqual([3, 1, 1, 1, 1, 1]);
});

it.each([
  { status: 401, isIn: true, reads: 'Zaloguj się, aby zobaczyć swoje płatności' },
  { status: 403, isIn: false, reads: 'Zaloguj się, aby zobaczyć swoje płatności' },
  { status: 403, isIn: true, reads: 'Brak dostępu.' },
])('a list refused with $status says "$reads", logged in: $isIn', ({ status, isIn, reads }) => {
  const useValue = { isLoggedIn: { value: isIn } };
  TestBed.configureTestingModule({ providers: [{ provide: AuthorizationService, useValue }] });
  const explain = TestBed.runInInjectionContext(explainToGuests);
  expect(explain(new HttpErrorResponse({ status, error: { detail: 'Brak dostępu.' } }))).toBe(reads);
});
