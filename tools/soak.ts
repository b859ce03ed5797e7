import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { chromium } from '@playwright/test';
import { seededRandom } from '../operator/random.ts';
import { findBrowser } from './browser.mjs';
import { freePorts } from './lib/ports.ts';
import { runNode, startOperator } from './lib/processes.ts';
import { HastyPlayer } from './soak/hasty-player.ts';

/**
 * Players on bad connections who tap every key twice place bets, each at an operator of his own; afterwards the
 * operator's record must be what they were told. E2E_BUILD names a folder with a finished build to use.
 */
const { values } = parseArgs({
  options: {
    bets: { type: 'string', default: '300' },
    players: { type: 'string', default: '6' },
    /** Brings the same troubles again. */
    seed: { type: 'string', default: String(Date.now() % 1_000_000) },
  },
});
const count = Number(values.players);
const folder = await mkdtemp(join(tmpdir(), 'soak-'));
const build = process.env['E2E_BUILD'] ?? folder;
if (build === folder)
  await runNode(['tools/build.ts', '--out', folder, '--only', 'browser'], { stdio: ['ignore', 'ignore', 'inherit'] });

console.log(`${values.bets} bets by ${count} players, seed ${values.seed}`);
const browser = await chromium.launch({ executablePath: findBrowser() });
const players = await Promise.all(Array.from({ length: count }, (_, index) => play(index)));
await browser.close();
await rm(folder, { recursive: true, force: true });

const told: Record<string, Record<string, number>> = {};
for (const { trouble, told: word } of players.flatMap(({ stories }) => stories)) {
  const row = (told[trouble] ??= {});
  row[word] = (row[word] ?? 0) + 1;
}
console.table(told);
const complaints = players.flatMap(({ complaints }, index) => complaints.map((one) => `player ${index + 1}, ${one}`));
console.log([...complaints, `${complaints.length} complaints`].join('\n'));
process.exit(complaints.length ? 1 : 0);

async function play(index: number): Promise<HastyPlayer> {
  const operator = await startOperator(await freePorts(2), '--app', `${build}/browser`);
  const page = await browser.newPage({
    baseURL: operator.url,
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    locale: 'pl-PL',
  });
  const player = new HastyPlayer(page, operator.url, seededRandom(Number(values.seed) + index));
  await player.start();
  const share = Math.ceil((Number(values.bets) - index) / count);
  for (let bet = 0; bet < share; bet++) await player.bet();
  operator.stop();
  return player;
}
