import { type Locator, type Page, chromium } from '@playwright/test';
import { BetslipPanel, LEAGUE } from '../../e2e/support/betslip.ts';
import { OperatorControl } from '../../e2e/support/operator-control.ts';
import { findBrowser } from '../browser.mjs';

/**
 * Measures how long the betslip takes to react to its stake keypad on a slow processor: first with 15 bets, then with 8
 * bets in all possible systems.
 */
const aim = 16;
const keys = 60;
const url = process.env['BENCH_URL'] ?? 'http://localhost:4300';

await new OperatorControl(url).holdTime();
const browser = await chromium.launch({ executablePath: findBrowser() });
const page = await browser.newPage({ viewport: { width: 390, height: 844 } });
await page.goto(`${url}/#${LEAGUE}`);
const slip = new BetslipPanel(page);
await slip.fill(...Array(15).keys());
const devtools = await page.context().newCDPSession(page);
const results: Record<string, Awaited<ReturnType<typeof press>>> = {};

await slip.tab('singiel');
await measure('15 singles, total stake', slip.field('Stawka całkowita'));
await measure('15 singles, stake per bet', slip.field('Stawka za zakład'));
await measure('15 singles, wanted winnings', slip.field('Możliwa wygrana'));
await slip.tab('kombi');
await measure('combination of 15, total stake', slip.field('Stawka całkowita'));

for (let left = 15; left > 8; left--) await slip.rows.first().getByRole('button', { name: 'Usuń' }).click();
await slip.tab('system');
for (const box of await slip.panel.getByRole('checkbox').all()) await box.check();
await measure('8 bets, all systems, total stake', slip.field('Stawka całkowita').last());

await browser.close();
console.table(results);
process.exitCode = Object.values(results).some(({ sums }) => sums > aim) ? 1 : 0;

async function measure(name: string, field: Locator): Promise<void> {
  await slip.type(field, '900');
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  results[name] = await press(page);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 });
  await slip.keypad.getByRole('button', { name: 'ok', exact: true }).click();
}

/** Presses keypad buttons. Returns the median times until the amounts and the layout are updated, in ms. */
function press(page: Page): Promise<{ sums: number; layout: number }> {
  return page.evaluate(async (keys) => {
    const five = [...document.querySelectorAll<HTMLElement>('keypad .letter')].find((key) => key.innerText === '5')!;
    const back = document.querySelector<HTMLElement>('keypad .is-backspace')!;
    const shown = document.querySelector('.keypad-value')!;
    const [sums, layout]: [number[], number[]] = [[], []];
    for (let key = 0; key < keys; key++) {
      await new Promise((resolve) => setTimeout(resolve, 100));
      const changed = new Promise((resolve) =>
        new MutationObserver(resolve).observe(shown, { subtree: true, characterData: true }),
      );
      const start = performance.now();
      (key % 2 ? back : five).click();
      await changed;
      sums.push(performance.now() - start);
      document.body.getBoundingClientRect();
      layout.push(performance.now() - start);
    }
    const median = (times: number[]) => Number(times.sort((a, b) => a - b)[keys / 2]!.toFixed(1));
    return { sums: median(sums), layout: median(layout) };
  }, keys);
}
