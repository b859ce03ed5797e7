import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { type Page, chromium } from '@playwright/test';
import { seededRandom } from '../operator/random.ts';
import { findBrowser } from './browser.mjs';
import { freePorts } from './lib/ports.ts';
import { runNode, startOperator } from './lib/processes.ts';
import { HastyCustomer } from './soak/hasty-customer.ts';
import { HastyAccountOwner } from './soak/hasty-account-owner.ts';
import type { HastyPerson } from './soak/hasty-person.ts';
import { HastyPlayer } from './soak/hasty-player.ts';
import { HastyWinner } from './soak/hasty-winner.ts';
import { walk } from './soak/walk/walk.ts';

/**
 * A stress test with bad connections and double taps. The app must tell people what has really happened to their money,
 * and keep them out of each other's accounts. E2E_BUILD can name a folder with a finished build, made with `--tests`.
 */
const { values } = parseArgs({
  options: {
    bets: { type: 'string', default: '300' },
    /** Number of payouts, cash-outs, payments and banknotes to simulate. */
    transactions: { type: 'string', default: '300' },
    /**
     * Number of account changes to simulate, such as new passwords or documents. Half of them are made without
     * idempotency keys.
     */
    changes: { type: 'string', default: '180' },
    players: { type: 'string', default: '6' },
    /** Runs only the tests in which several people share a device. */
    walk: { type: 'boolean' },
    /** Number of steps in each test with a shared device. */
    steps: { type: 'string', default: '250' },
    /** Number of shared-device tests, which run in parallel. Their random seeds are `seed`, `seed` + 1, and so on. */
    seeds: { type: 'string', default: '4' },
    /**
     * Runs only the scene with this number. A scene is a section of 50 steps, and each error report names its scene.
     */
    scene: { type: 'string' },
    /** Start value for the random numbers. The same seed causes the same faults again. */
    seed: { type: 'string', default: String(Date.now() % 1_000_000) },
  },
});
if (values.walk) values.bets = values.transactions = values.changes = '0';
const count = Number(values.players);
const folder = await mkdtemp(join(tmpdir(), 'soak-'));
const build = process.env['E2E_BUILD'] ?? folder;
const editions = ['browser', 'web', 'terminal'].flatMap((edition) => ['--only', edition]);
if (build === folder)
  await runNode(['tools/build.ts', '--tests', '--out', folder, ...editions], {
    stdio: ['ignore', 'ignore', 'inherit'],
  });

type Maker = (page: Page, url: string, random: () => number) => HastyPerson;
const players: Maker[] = [(...all) => new HastyPlayer(...all)];
const others: Maker[] = [
  (...all) => new HastyWinner(...all, 'gracz'),
  (...all) => new HastyCustomer(...all),
  (...all) => new HastyWinner(...all, 'kasjer'),
];
const accountOwners = [true, false].map(
  (hasKeys): Maker =>
    (...all) =>
      new HastyAccountOwner(...all, hasKeys),
);

console.log(
  `${values.bets} bets, ${values.transactions} transactions and ${values.changes} changes by ${count} people, seed ${values.seed}`,
);
const people = [...(await run(players, Number(values.bets))), ...(await run(others, Number(values.transactions)))];
people.push(...(await run(accountOwners, Number(values.changes))));
const seeds = Array.from({ length: Number(values.seeds) }, (_, index) => Number(values.seed) + index);
const scene = values.scene === undefined ? undefined : Number(values.scene);
const ofWalk = await walk({ build, steps: Number(values.steps), seeds, scene });
await rm(folder, { recursive: true, force: true });

const reports: Record<string, Record<string, number>> = {};
for (const { action, trouble, reported: word } of people.flatMap(({ stories }) => stories)) {
  const row = (reports[`${action}: ${trouble}`] ??= {});
  row[word] = (row[word] ?? 0) + 1;
}
for (const [name, words] of Object.entries(reports).sort())
  console.log(`${name.padEnd(70)} ${Object.entries(words).map(([word, times]) => `${times} × ${word}`).join(', ')}`); // prettier-ignore
const complaints = people.flatMap((one) => one.complaints).length + ofWalk;
console.log(`${complaints} complaints`);
process.exit(complaints ? 1 : 0);

/** Divides the actions among `count` people, who act in parallel. */
async function run(makers: readonly Maker[], actions: number): Promise<HastyPerson[]> {
  if (!actions) return [];
  return Promise.all(
    Array.from({ length: count }, async (_, index) => {
      const make = makers[index % makers.length]!;
      const isTerminal = makers === others && index % makers.length === 1;
      const operator = await startOperator(
        await freePorts(2),
        '--app',
        `${build}/${isTerminal ? 'terminal' : 'browser'}`,
      );
      const browser = await chromium.launch({ executablePath: findBrowser() });
      const page = await browser.newPage({
        baseURL: operator.url,
        viewport: isTerminal ? { width: 1080, height: 1920 } : { width: 390, height: 844 },
        hasTouch: true,
        locale: 'pl-PL',
      });
      const person = make(page, operator.url, seededRandom(Number(values.seed) + index));
      await person.start();
      const share = Math.ceil((actions - index) / count);
      for (let done = 0; done < share; done++) await person.next();
      await person.end();
      await browser.close();
      operator.stop();
      return person;
    }),
  );
}
