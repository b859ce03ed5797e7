import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { createOperator } from './server.ts';

const PAGES = join(import.meta.dirname, '../docs/services');
/** Where the paths of a page begin. On all other pages, paths belong to the sportsbook. */
const bases: Record<string, string> = {
  'payment.md': '/payment-api/',
  'registration.md': '/user-api/',
  'user.md': '/user-api/',
  'wallet.md': '/wallet-api/',
};
/** The site and the cash provider's pages are this server's own. So is the page behind its message about breaks. */
const CALLS_OF_SERVICES = /^(GET|POST|PUT|DELETE) \/(sportsbook|user-api|wallet-api|payment-api)\/(?!inbox\/pages\/)/;

/** The calls that a page describes, such as "`GET V/betslip/`". In code blocks, a call is a line of its own. */
function callsOn(page: string, text: string): string[] {
  return [...text.matchAll(/(?:^|`)(GET|POST|PUT|DELETE) ([^\s`?{][^\s`?]*)/gm)].map(([, method, path]) => {
    const base = path!.startsWith('/') ? '' : (bases[page] ?? '/sportsbook/');
    return `${method} ${base}${path!.replace(/^V\//, '_api/v1/')}`;
  });
}

it('answers exactly the calls that the contract describes', async () => {
  const operator = await createOperator();
  await operator.close();
  const answered = operator.calls.filter((call) => CALLS_OF_SERVICES.test(call));
  const pages = (await readdir(PAGES)).filter((name) => name.endsWith('.md'));
  const texts = await Promise.all(pages.map((page) => readFile(join(PAGES, page), 'utf8')));
  const described = new Set(pages.flatMap((page, index) => callsOn(page, texts[index]!)));

  /** Of several routes that fit, the one with the fewest parameters answers. */
  const routeOf = (call: string) =>
    answered
      .filter((route) => new RegExp(`^${route.replace(/:\w+/g, '[^/]+').replace('*', '.+')}$`).test(call))
      .sort((one, other) => one.split(':').length - other.split(':').length)[0];
  const used = new Set([...described].map(routeOf));
  expect(
    [...described].filter((call) => !routeOf(call)),
    'described, but not answered',
  ).toEqual([]);
  expect(
    answered.filter((route) => !used.has(route)),
    'answered, but not described',
  ).toEqual([]);
});
