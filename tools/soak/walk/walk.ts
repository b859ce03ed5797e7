import { setTimeout as sleep } from 'node:timers/promises';
import { type Browser, chromium } from '@playwright/test';
import { toDataURL } from 'qrcode';
import { OperatorControl } from '../../../e2e/support/operator-control.ts';
import { pick, seededRandom } from '../../../operator/random.ts';
import { createLoginQrValue } from '../../../src/shop/qrcode-login-generator/login-code.ts';
import { findBrowser } from '../../browser.mjs';
import { freePorts } from '../../lib/ports.ts';
import { startOperator } from '../../lib/processes.ts';
import { Device, type Setting } from './device.ts';
import { Judge } from './judge.ts';
import { FaultProxy, TROUBLES } from './fault-proxy.ts';
import { CASHIER, PIN, People } from './people.ts';
import { type Step, Steps } from './steps.ts';
import { StepSkipped } from './tab.ts';

/** Number of steps on one device. After that, a new device and a new stand-in server are used. */
const SCENE = 50;
const EDITIONS = ['web', 'terminal', 'web', 'browser', 'web'] as const;
const LAST_LINES = 70;
/** Requests that may fail or be late during any step. An entry that is repeated is chosen more often. */
const BESIDES = [/user\/info/, /user\/info/, /user\/info/, /user\/logout/, /get-balance/, /GET .*user\/register/];
const OWN_LOGIN = /POST .*auth\/terminal/;
/**
 * Network faults to choose from at random. Delays are listed more often, because they make people's actions overlap.
 */
const MIX = [
  ...TROUBLES,
  'late answer',
  'late answer',
  'late answer',
  'late body',
  'late request',
  'late request',
] as const;

interface Walk {
  build: string;
  steps: number;
  seeds: number[];
  /** If given, only the scene with this number is played. */
  scene?: number;
}

/** Simulates people who share devices, in one browser for each seed. Returns the number of errors found. */
export async function walk({ build, steps, seeds, scene: only }: Walk): Promise<number> {
  if (!steps) return 0;
  console.log(`${steps} steps on shared devices with each of the seeds ${seeds.join(', ')}`);
  const qrCode = await toDataURL(await createLoginQrValue({ login: CASHIER.login, password: CASHIER.password }, PIN));
  const counts = new Map<string, number>();
  const count = (what: string) => void counts.set(what, (counts.get(what) ?? 0) + 1);
  let complaints = 0;
  await Promise.all(
    seeds.map(async (seed) => {
      const browser = await chromium.launch({ executablePath: findBrowser() });
      for (let scene = 0; scene * SCENE < steps || scene <= (only ?? -1); scene++) {
        if (only !== undefined && scene !== only) continue;
        const random = seededRandom(1000 * seed + scene);
        const setting: Setting = {
          edition: EDITIONS[(seed + scene) % EDITIONS.length]!,
          hasKeys: (seed + scene) % 2 === 0,
          form: pick(random, ['TwoSteps', 'FiveSteps']),
        };
        const length = scene === only ? SCENE : Math.min(SCENE, steps - scene * SCENE);
        const judge = await play({ browser, build, setting, random, qrCode, count, length });
        complaints += judge.complaints.length;
        if (!judge.complaints.length) continue;
        const where = `--walk --seed ${seed} --seeds 1 --scene ${scene} (${setting.edition}, ${setting.form}, ${setting.hasKeys ? 'with' : 'no'} keys)`;
        console.log([`\n${where}: ${judge.complaints.join('; ')}`, ...judge.story.slice(-LAST_LINES)].join('\n'));
      }
      await browser.close();
    }),
  );
  for (const [what, times] of [...counts].sort()) console.log(`${what.padEnd(70)} ${times}`);
  return complaints;
}

interface Scene {
  browser: Browser;
  build: string;
  setting: Setting;
  random: () => number;
  qrCode: string;
  count: (what: string) => void;
  length: number;
}

/** Plays all steps on one device. Stops at the first error, because later errors may only be its consequences. */
async function play({ browser, build, setting, random, qrCode, count, length }: Scene): Promise<Judge> {
  const operator = await startOperator(await freePorts(2), '--app', `${build}/${setting.edition}`);
  const control = new OperatorControl(operator.url);
  await control.setSwitches({ idempotencyKeys: setting.hasKeys });
  // Stops the server's clock, so that the odds don't change. Changing odds would only keep the machine busy.
  await control.holdTime();
  const people = new People();
  const judge = new Judge(operator.url, people, count);
  const proxy = new FaultProxy(operator.url, judge);
  await proxy.open();
  const device = await Device.start(browser, setting, proxy, judge);

  const trouble = (request: RegExp) => {
    const kind = pick(random, MIX);
    const chance = random();
    // A few delays are so long that the app repeats the request before they end.
    const isLong = chance < 0.04;
    if (isLong) proxy.plan(request, kind, { steps: 12, time: 12_000 });
    else if (chance < 0.45) proxy.plan(request, kind, { steps: 6, time: 8_000, isOvertaken: true });
    else proxy.plan(request, kind, { steps: 1 + Math.floor(random() * 4), time: 300 + random() * 6_000 });
    if (request === OWN_LOGIN && (isLong || !kind.startsWith('late'))) device.mayLackOwnLogin = true;
  };
  const endanger = (request: RegExp) => void (random() < 0.6 && trouble(request));
  const stage = { device, people, judge, random, qrCode, endanger, newcomers: pick(random, [0.3, 1, 8]) };
  const rest = async () => {
    proxy.clearFaults(() => random() * 400);
    await device.comeToRest();
    judge.note('all is quiet');
    count('judged at rest');
  };

  try {
    let tab = await device.openTab();
    await rest();
    for (let taken = 0, misses = 0; taken < length && !judge.complaints.length;) {
      if (!device.tabs.includes(tab) || random() < (proxy.isHolding ? 0.7 : 0.3)) tab = pick(random, device.tabs);
      await device.returnToApp(tab);
      const sight = await tab.look();
      const step = draw(random, new Steps(stage, tab, sight).all());
      judge.note(
        `${taken + 1}. ${tab.name} (${sight.balanceOwner ?? 'nobody'}, ${sight.isCovered ? 'covered' : (sight.dialog ?? 'no dialog')}${sight.isBusy ? ', busy' : ''}): ${step.name}`,
      );
      const isOverlap = proxy.isHolding;
      proxy.step(random() * 900);
      if (random() < 0.2) trouble(pick(random, BESIDES));
      if (device.isTerminal && random() < 0.15) trouble(OWN_LOGIN);
      await control.stepTime(100);
      try {
        await step.take();
        taken++;
        misses = 0;
        count(`step: ${step.name}`);
        count(`steps ${isOverlap ? 'while something was late' : 'while nothing was late'}`);
        count(`steps on ${setting.edition}, ${setting.hasKeys ? 'with' : 'no'} keys`);
      } catch (error) {
        if (!(error instanceof StepSkipped)) throw error;
        judge.note(`    missed ${error.message}`);
        if (++misses > 12) judge.complain(`stuck: nothing can be done in ${tab.name}`);
        count(`missed, not counted: ${step.name}`);
      }
      // This pause usually gives the app enough time to send the step's request.
      await sleep(100 + random() * 150);
      for (let left = random() < 0.8 ? 8 : 0; left && !proxy.isHolding && Date.now() - proxy.lastTraffic < 200; left--)
        await sleep(100);
      if (taken === length || random() < (proxy.isHolding ? 0.08 : 0.35)) await rest();
    }
  } catch (error) {
    judge.complain(`stuck: ${String(error).split('\n').slice(0, 4).join(' ')}`);
  }
  if (judge.complaints.length)
    for (const tab of device.tabs)
      judge.note(`${tab.name} at ${tab.page.url()}: ${JSON.stringify(await tab.look()).slice(0, 400)}`);
  await device.close();
  proxy.close();
  operator.stop();
  return judge;
}

function draw(random: () => number, steps: readonly Step[]): Step {
  let left = random() * steps.reduce((sum, { weight }) => sum + weight, 0);
  return steps.find(({ weight }) => (left -= weight) < 0)!;
}
