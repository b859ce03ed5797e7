import { setTimeout as sleep } from 'node:timers/promises';
import type { Browser, BrowserContext, Page } from '@playwright/test';
import { setOption } from '../../../e2e/support/app-objects.ts';
import { LEAGUE } from '../../../e2e/support/betslip.ts';
import type { TerminalHost } from '../../../src/native/terminal-host.ts';
import { DIALOGS, type Sight, installHands } from './hands.ts';
import type { Judge } from './judge.ts';
import { type Line, TAB_HEADER } from './line.ts';
import { Tab } from './tab.ts';

export interface Setting {
  edition: 'web' | 'browser' | 'terminal';
  form: 'TwoSteps' | 'FiveSteps';
  hasKeys: boolean;
}

/**
 * In ms: the device counts as quiet when no request has come for this long. No page waits longer than this between two
 * requests, except after a failed one.
 */
const CALM = 700;
/**
 * In ms: a fault that is still there after this long without a request won't go away any more, even where a tab has
 * crashed.
 */
const SILENCE = 7_000;
/**
 * In ms: a page gets so much time after a failed request, to try again, and to find out by its regular session check
 * whether its session has ended.
 */
const AFTER_FAILURE = 13_000;
/** A page may show that it is busy for this long, in ms. */
const AT_WORK = 50_000;

const EMPTY = 'about:blank';

const hasStarted = (page: Page) => page.locator('header .qv-menu').waitFor({ state: 'attached' });

/** A device that several people use one after the other: a browser with its tabs, a phone or a terminal. */
export class Device {
  readonly setting: Setting;
  readonly tabs: Tab[] = [];
  /** The terminal's own login may have failed: it tries again only a minute later. */
  mayLackOwnLogin = false;
  readonly #context: BrowserContext;
  readonly #line: Line;
  readonly #judge: Judge;
  #opened = 0;

  constructor(setting: Setting, context: BrowserContext, line: Line, judge: Judge) {
    this.setting = setting;
    this.#context = context;
    this.#line = line;
    this.#judge = judge;
  }

  static async start(browser: Browser, setting: Setting, line: Line, judge: Judge): Promise<Device> {
    const context = await browser.newContext({
      baseURL: line.url,
      viewport: setting.edition === 'terminal' ? { width: 1080, height: 1920 } : { width: 390, height: 844 },
      // Fewer pixels are drawn faster, and nobody looks at these pages.
      deviceScaleFactor: 0.25,
      locale: 'pl-PL',
      reducedMotion: 'reduce',
    });
    context.setDefaultTimeout(60_000);
    await context.addInitScript(installHands, DIALOGS);
    await context.addInitScript(
      (registrationType) => Object.assign(globalThis, { quorvaInstallation: { registrationType } }),
      setting.form,
    );
    if (setting.edition === 'terminal') await context.addInitScript(playHost);
    return new Device(setting, context, line, judge);
  }

  get isTerminal(): boolean {
    return this.setting.edition === 'terminal';
  }

  close(): Promise<void> {
    return this.#context.close();
  }

  async openTab(): Promise<Tab> {
    const page = await this.#context.newPage();
    const tab: Tab = new Tab(`tab ${++this.#opened}`, page, (sight, since) => this.#judge.sees(tab, sight, since));
    page.on('pageerror', (error) => this.#judge.complain(`${tab.name} failed: ${error.message}`));
    // The imitated host keeps a terminal from logging itself in after a logout. Each new page must allow that again
    // before its first answer comes.
    const switchOn = () => hasStarted(page).then(() => setOption(page, 'autoLoginTerminalAfterLogout', true));
    page.on('domcontentloaded', () => {
      if (this.isTerminal && page.url() !== EMPTY) this.#line.inTurn(switchOn).catch(() => undefined);
    });
    await page.setExtraHTTPHeaders({ [TAB_HEADER]: tab.name });
    this.tabs.push(tab);
    await this.load(tab);
    return tab;
  }

  async closeTab(tab: Tab): Promise<void> {
    this.tabs.splice(this.tabs.indexOf(tab), 1);
    await tab.page.close();
    this.#judge.leaves(tab);
  }

  /** Opens the app in an empty tab, and reloads the page in any other tab. */
  async load(tab: Tab): Promise<void> {
    const { page } = tab;
    const start = () => page.goto(this.setting.edition === 'browser' ? `/#${LEAGUE}` : LEAGUE, { waitUntil: 'commit' });
    // The page's own step back in the history may cancel a reload.
    const reload = () => page.reload({ waitUntil: 'commit' }).catch(() => page.reload({ waitUntil: 'commit' }));
    await (page.url() === EMPTY ? start() : reload().catch(start));
    this.#judge.leaves(tab);
    await hasStarted(page);
  }

  /** Opens the app again if the back button has led out of it. */
  async returnToApp(tab: Tab): Promise<void> {
    if (tab.page.url() === EMPTY) await this.load(tab);
  }

  /**
   * Waits until no more requests come and all tabs show who is really logged in. Complains if that doesn't come about
   * in time.
   */
  async comeToRest(): Promise<void> {
    const line = this.#line;
    const begun = Date.now();
    for (; ; await sleep(100)) {
      const latest = Math.max(line.lastTraffic, begun - CALM / 2);
      if (Date.now() - begun > 2 * AT_WORK) return this.#judge.complain('the requests never end');
      if (line.isBusy || Date.now() - latest < CALM) continue;
      for (const tab of this.tabs) await this.returnToApp(tab);
      const sights = new Map(await Promise.all(this.tabs.map(async (tab) => [tab, await tab.look()] as const)));
      const fault = await this.#faultOf(sights);
      if (line.isBusy || line.lastTraffic > latest) continue;
      if (!fault) return;
      const isAtWork = [...sights.values()].some(({ isBusy, isCovered }) => isBusy || isCovered);
      if (Date.now() > Math.max(latest + (isAtWork ? AT_WORK : SILENCE), line.lastFailure + AFTER_FAILURE))
        return this.#judge.complain(fault);
    }
  }

  async #faultOf(sights: Map<Tab, Sight>): Promise<string | undefined> {
    const cookies = (await this.#context.cookies()).map(({ name, value }) => `${name}=${value}`);
    const server = await this.#line.whoHas(cookies.join('; '));
    // While a customer is at his second factor or his registration, the terminal doesn't log itself in: the server
    // keeps only one login at a time.
    const isAwaited = this.tabs.some(({ page }) => /modal:(two-factor|register)/.test(page.url()));
    const fault = this.#judge.faultOf(server, sights, this.isTerminal && !this.mayLackOwnLogin && !isAwaited);
    if (server && !fault) this.mayLackOwnLogin = false;
    return fault;
  }
}

declare global {
  /** Lets the imitated camera see a picture until it is switched off. */
  var holdBeforeCamera: (picture: string) => void;
}

/**
 * Plays the host of a terminal with a camera and no top display. Its signature is a dummy: the stand-in server doesn't
 * check the signatures of devices that it doesn't know.
 */
function playHost(): void {
  Object.assign(globalThis, {
    TerminalSignedId: (token) => ({
      signed_data: JSON.stringify({ id: 'default_terminal', user_data: token }),
      signature: '00',
    }),
    TerminalPrint: () => undefined,
    TerminalAuxScreenUrl: () => undefined,
    TerminalSendMessage: () => undefined,
  } satisfies Partial<TerminalHost>);

  // Empty pages have no camera.
  if (!navigator.mediaDevices) return;
  let held: HTMLImageElement | undefined;
  globalThis.holdBeforeCamera = (src) => void (held = Object.assign(new Image(), { src }));
  const getUserMedia = async () => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 240, height: 240 });
    const stream = canvas.captureStream();
    const frames = setInterval(() => {
      if (held?.complete) canvas.getContext('2d')!.drawImage(held, 0, 0);
      if (stream.active) return;
      clearInterval(frames);
      held = undefined;
    }, 100);
    canvas.getContext('2d')!.fillRect(0, 0, 1, 1);
    return stream;
  };
  Object.assign(navigator.mediaDevices, { getUserMedia });
}
