import { setTimeout as sleep } from 'node:timers/promises';
import type { Browser, BrowserContext, Page } from '@playwright/test';
import { setOption } from '../../../e2e/support/app-objects.ts';
import { LEAGUE } from '../../../e2e/support/betslip.ts';
import type { TerminalHost } from '../../../src/native/terminal-host.ts';
import { DIALOGS, type Sight, installHands } from './hands.ts';
import type { Judge } from './judge.ts';
import { type FaultProxy, TAB_HEADER } from './fault-proxy.ts';
import { Tab } from './tab.ts';

export interface Setting {
  edition: 'web' | 'browser' | 'terminal';
  form: 'TwoSteps' | 'FiveSteps';
  hasKeys: boolean;
}

/**
 * The device counts as idle after this many ms without a request. Longer pauses between requests occur only when a page
 * waits before it repeats a failed request.
 */
const CALM = 700;
/**
 * If a tab shows the wrong account, the test reports an error only after this many ms without a request. Tabs need
 * several seconds to notice that another tab has crashed during a login or logout.
 */
const SILENCE = 7_000;
/**
 * Time that a page gets after a failed request, in ms. In this time, the page repeats the request and checks its
 * session.
 */
const AFTER_FAILURE = 13_000;
/** In ms: while a tab shows that it is busy, a wrong screen counts as an error only after this time. */
const AT_WORK = 50_000;

const EMPTY = 'about:blank';

const hasStarted = (page: Page) => page.locator('header .qv-menu').waitFor({ state: 'attached' });

/** A device that several people use one after the other: a browser with its tabs, a phone or a terminal. */
export class Device {
  readonly setting: Setting;
  readonly tabs: Tab[] = [];
  /** Whether the terminal's own login may have failed. The terminal repeats it only after a minute. */
  mayLackOwnLogin = false;
  readonly #context: BrowserContext;
  readonly #proxy: FaultProxy;
  readonly #judge: Judge;
  #opened = 0;

  constructor(setting: Setting, context: BrowserContext, proxy: FaultProxy, judge: Judge) {
    this.setting = setting;
    this.#context = context;
    this.#proxy = proxy;
    this.#judge = judge;
  }

  static async start(browser: Browser, setting: Setting, proxy: FaultProxy, judge: Judge): Promise<Device> {
    const context = await browser.newContext({
      baseURL: proxy.url,
      viewport: setting.edition === 'terminal' ? { width: 1080, height: 1920 } : { width: 390, height: 844 },
      // A low resolution makes rendering faster.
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
    return new Device(setting, context, proxy, judge);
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
    // Test builds switch this option off, but in this test the terminal must log itself in after a logout. While the
    // option is being switched on, the proxy holds back all requests about logins.
    const switchOn = () => hasStarted(page).then(() => setOption(page, 'autoLoginTerminalAfterLogout', true));
    page.on('domcontentloaded', () => {
      if (this.isTerminal && page.url() !== EMPTY) this.#proxy.inTurn(switchOn).catch(() => undefined);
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

  /** Opens the app in this tab, or reloads the tab if the app is already open. */
  async load(tab: Tab): Promise<void> {
    const { page } = tab;
    const start = () => page.goto(this.setting.edition === 'browser' ? `/#${LEAGUE}` : LEAGUE, { waitUntil: 'commit' });
    // If the page goes back in the history at the same moment, the reload is cancelled. So it is tried twice.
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
   * Waits until there are no more requests and all tabs show who is really logged in. Reports an error if this takes
   * too long.
   */
  async comeToRest(): Promise<void> {
    const proxy = this.#proxy;
    const begun = Date.now();
    for (; ; await sleep(100)) {
      const latest = Math.max(proxy.lastTraffic, begun - CALM / 2);
      if (Date.now() - begun > 2 * AT_WORK) return this.#judge.complain('the requests never end');
      if (proxy.isBusy || Date.now() - latest < CALM) continue;
      for (const tab of this.tabs) await this.returnToApp(tab);
      const sights = new Map(await Promise.all(this.tabs.map(async (tab) => [tab, await tab.look()] as const)));
      const fault = await this.#faultOf(sights);
      if (proxy.isBusy || proxy.lastTraffic > latest) continue;
      if (!fault) return;
      const isAtWork = [...sights.values()].some(({ isBusy, isCovered }) => isBusy || isCovered);
      if (Date.now() > Math.max(latest + (isAtWork ? AT_WORK : SILENCE), proxy.lastFailure + AFTER_FAILURE))
        return this.#judge.complain(fault);
    }
  }

  async #faultOf(sights: Map<Tab, Sight>): Promise<string | undefined> {
    const cookies = (await this.#context.cookies()).map(({ name, value }) => `${name}=${value}`);
    const server = await this.#proxy.whoHas(cookies.join('; '));
    // The terminal doesn't log itself in while a customer enters his second factor or registers. The server allows only
    // one login at a time.
    const isAwaited = this.tabs.some(({ page }) => /modal:(two-factor|register)/.test(page.url()));
    const fault = this.#judge.faultOf(server, sights, this.isTerminal && !this.mayLackOwnLogin && !isAwaited);
    if (server && !fault) this.mayLackOwnLogin = false;
    return fault;
  }
}

declare global {
  /** Makes the imitated camera show this picture until the app switches the camera off. */
  var holdBeforeCamera: (picture: string) => void;
}

/**
 * Imitates the host of a terminal with a camera and without a top display. A fake signature is enough, because the
 * stand-in server doesn't check the signatures of unknown devices.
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

  // This script also runs on "about:blank", which has no cameras.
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
