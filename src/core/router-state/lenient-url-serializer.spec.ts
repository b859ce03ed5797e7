/*
 * Parses each address and writes it out again, which shows in one string how the router understood
 * it. Brackets are decoded only around a dialog, not in ordinary text.
 */
import { LenientUrlSerializer } from './lenient-url-serializer';

it.each([
  { typed: '/pl%28modal:login%29', read: '/pl(modal:login)' },
  { typed: '/pl%28modal%3Alogin%29?a=%28b%29', read: '/pl(modal:login)?a=(b)' },
  { typed: '/pl/platnosci/%28wplata//modal:success%29', read: '/pl/platnosci/(wplata//modal:success)' },
  { typed: '/pl/liga%20%28kobiety%29', read: '/pl/liga%20%28kobiety%29' },
  { typed: '/pl/100%/', read: '/pl/100%25' },
])('reads $typed as $read', ({ typed, read }) => {
  const serializer = new LenientUrlSerializer();
  expect(serializer.serialize(serializer.parse(typed))).toBe(read);
});
