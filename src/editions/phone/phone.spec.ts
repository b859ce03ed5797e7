import { DOCUMENT } from '@angular/common';
import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { environment } from '../../environments/environment';
import { BackbuttonService } from '../../core/device/backbutton.service';
import { SettingsService } from '../../core/sportsbook/settings.service';
import { native } from '../../native/bridge';
import type { SystemSettings } from '../../records/system-settings.model';
import type { Match } from '../../records/match.model';
import { BackgroundReloadService } from './background-reload.service';
import { HrefService } from './href.service';
import { MobilePlatformLocation } from './mobile-platform-location';
import { MobileSoftnetService } from './mobile-softnet.service';
import { MobileToggleService } from './mobile-toggle.service';
import { MobileUserMediaService } from './mobile-user-media.service';
import { UniversalLinksService } from './universal-links.service';

const SITE = 'https://operator.test/site/';
const before = { ...environment.gatewaysUrl, softnetUrl: environment.mobileApp.softnetUrl };

/** Imitates the phone's shell and records the app's calls to it. */
function setUp() {
  const open = vi.fn();
  const exit = vi.fn();
  const request = vi.fn(async () => true);
  let link: (link: { url: string; host: string }) => void = () => undefined;
  globalThis.quorvaBridge = {
    browser: { open },
    app: { exit },
    permissions: { request },
    links: { subscribe: (_event, listener) => void (link = listener) },
  };
  environment.gatewaysUrl.cms = SITE;
  environment.mobileApp.softnetUrl = `${SITE}mobile-app-softnet`;
  TestBed.configureTestingModule({ providers: [provideRouter([]), provideHttpClient()] });
  const navigate = vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(true);
  const addresses = () => navigate.mock.calls.map(([address]) => String(address));
  return { open, exit, request, addresses, openLink: (url: string) => link({ url, host: new URL(url).host }) };
}
const listening = vi.spyOn(native, 'on');
const pressBack = () => document.dispatchEvent(new Event('backbutton'));

afterEach(() => {
  // Removes the test's listeners, so that the shell's events reach only one test's app.
  for (const { value: stop } of listening.mock.results) (stop as () => void)();
  listening.mockClear();
  globalThis.quorvaBridge = undefined;
  environment.gatewaysUrl.cms = before.cms;
  environment.mobileApp.softnetUrl = before.softnetUrl;
});

describe('HrefService', () => {
  const base = new URL('.', document.baseURI).href;

  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => void vi.useRealTimers());

  it.each<{ url: string; keep?: string; opens?: [string, string]; routes?: string }>([
    { url: 'https://bank.test/pay?a=1|2', opens: ['https://bank.test/pay?a=1%7C2', '_blank'] },
    { url: `${base}pl/regulamin`, opens: [`${SITE}pl/regulamin`, '_blank'] },
    { url: `${base}pl/regulamin`, keep: 'true', routes: '/pl/regulamin' },
    { url: `${base}pl/regulamin`, keep: 'false', opens: [`${SITE}pl/regulamin`, '_blank'] },
    { url: 'file:///pl/regulamin/start#reg-3', keep: 'true', routes: '/pl/regulamin/start#reg-3' },
    { url: 'file:///pl/regulamin', opens: [`${SITE}pl/regulamin`, '_blank'] },
    { url: 'https://bank.test/pay', keep: 'true', opens: ['https://bank.test/pay', '_blank'] },
    { url: `${SITE}zasady.pdf`, opens: [`${SITE}zasady.pdf`, '_system'] },
    { url: 'mailto:pomoc@operator.test', opens: ['mailto:pomoc@operator.test', '_system'] },
    { url: 'tel:123', opens: ['tel:123', '_system'] },
    { url: `${SITE}app.apk`, keep: 'true', routes: `/in-app-browser?url=${encodeURIComponent(`${SITE}app.apk`)}` },
    { url: 'https://evil.test/app.apk', opens: ['https://evil.test/app.apk', '_blank'] },
    { url: 'javascript:alert(1)' },
    { url: 'data:text/html,x' },
  ])('opens $url (keep inside the app: $keep) at $opens $routes', ({ url, keep, opens, routes }) => {
    const { open, addresses } = setUp();
    TestBed.inject(HrefService).openUrl(url, keep);
    if (opens?.[1] === '_system') expect(open).not.toHaveBeenCalled();
    vi.advanceTimersByTime(2000);
    expect(open.mock.calls.map(([address, target]) => [address, target])).toEqual(opens ? [opens] : []);
    expect(addresses()).toEqual(routes ? [routes] : []);
  });

  it('handles taps on anything inside a link, except on links that the router opens', () => {
    const { open } = setUp();
    TestBed.inject(HrefService);
    const anchor = document.body.appendChild(document.createElement('a'));
    const icon = anchor.appendChild(document.createElement('i'));
    const tap = () => !icon.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }));
    expect(tap()).toBe(false);
    anchor.href = 'https://bank.test/';
    expect(tap()).toBe(true);
    anchor.addEventListener('click', (event) => event.preventDefault());
    tap();
    expect(open).toHaveBeenCalledOnce();
    anchor.remove();
  });
});

describe('the back button', () => {
  it('closes the open betslip, then steps back, then leaves the app', () => {
    const { exit } = setUp();
    const location = TestBed.inject(MobilePlatformLocation);
    const toggle = TestBed.inject(MobileToggleService);
    location.pushState(null, '', '/pl/wyniki');
    toggle.toggle(true);
    toggle.toggle(false);
    toggle.toggle(true);

    pressBack();
    expect([toggle.betslipActive, location.pathname]).toEqual([false, '/pl/wyniki']);
    pressBack();
    expect([location.pathname, exit.mock.calls.length]).toEqual(['/', 0]);
    pressBack();
    expect(exit).toHaveBeenCalledOnce();
  });

  it('calls only the newest listener', () => {
    setUp();
    const backbutton = TestBed.inject(BackbuttonService);
    const presses: string[] = [];
    const older = backbutton.subscribe(() => presses.push('older'));
    backbutton.subscribe(() => presses.push('left')).unsubscribe();
    backbutton.subscribe(() => presses.push('newest'));
    older.unsubscribe();
    pressBack();
    expect(presses).toEqual(['newest']);
  });
});

describe('MobilePlatformLocation', () => {
  it('returns to the page when a step back from it is refused', () => {
    setUp();
    const location = TestBed.inject(MobilePlatformLocation);
    location.pushState(null, '', '/pl/ustawienia');
    location.pushState(null, '', '/pl/wyniki');
    location.back();
    location.replaceState(null, '', '/pl/wyniki');
    expect(location.pathname).toBe('/pl/wyniki');
    location.back();
    expect(location.pathname).toBe('/');
  });

  it('removes a replaced page from the history', () => {
    setUp();
    const location = TestBed.inject(MobilePlatformLocation);
    for (const page of ['/pl/promocje', '/pl/promocje/1']) location.pushState(null, '', page);
    location.replaceState(null, '', '/pl/kalendarz-adwentowy');
    location.pushState(null, '', '/pl/wyniki');
    location.back();
    expect(location.pathname).toBe('/pl/kalendarz-adwentowy');
    // Imitates the router, which sets the same address again after a step back.
    location.replaceState(null, '', '/pl/kalendarz-adwentowy');
    location.replaceState(null, '', '/pl/promocje');
    location.back();
    expect(location.pathname, 'not the same page twice').toBe('/');
  });
});

describe('MobileUserMediaService', () => {
  it.each([
    { constraints: { video: true }, names: ['CAMERA'] },
    { constraints: { video: true, audio: true }, names: ['CAMERA', 'RECORD_AUDIO'] },
  ])('opens no stream when the user refuses $names', async ({ constraints, names }) => {
    const { request } = setUp();
    const getUserMedia = vi.fn(async () => 'stream');
    vi.stubGlobal('navigator', { mediaDevices: { getUserMedia } });
    const media = TestBed.inject(MobileUserMediaService);
    expect(await media.getStream(constraints)).toBe('stream');
    expect(request).toHaveBeenCalledWith(names);
    request.mockResolvedValue(false);
    await expect(media.getStream(constraints)).rejects.toThrow('request android permission reject');
    expect(getUserMedia).toHaveBeenCalledOnce();
    vi.unstubAllGlobals();
  });
});

describe('UniversalLinksService', () => {
  it('opens the link’s page with its query and fragment, and returns the link only once', () => {
    const { addresses, openLink } = setUp();
    const links = TestBed.inject(UniversalLinksService);
    const url = 'https://operator.test/pl/platnosci?bank=1#action:payment.message:ok';
    openLink(url);
    expect(addresses()).toEqual([
      `/pl/platnosci?bank=1&url=${encodeURIComponent(url).replaceAll('%3A', ':')}#action:payment.message:ok`,
    ]);
    expect([links.takeRequestedUrl(), links.takeRequestedUrl()]).toEqual([url, undefined]);
  });
});

describe('BackgroundReloadService', () => {
  it('opens the stored address, and reports when the app is paused and resumed', () => {
    const { addresses } = setUp();
    localStorage.setItem('lastLocation', '/pl/wyniki');
    const seen: boolean[] = [];
    TestBed.inject(BackgroundReloadService)
      .isAppActive()
      .subscribe((one) => seen.push(one));
    expect([addresses(), localStorage.getItem('lastLocation')]).toEqual([['/pl/wyniki'], null]);
    for (const event of ['pause', 'resume']) document.dispatchEvent(new Event(event));
    expect(seen).toEqual([true, false, false, true, true]);
  });
});

describe('MobileSoftnetService', () => {
  it('sends the match to the tracker page, and lets only that page set the frame’s height', async () => {
    setUp();
    const liveVisualisation = { baseUrl: 'https://tracker.test/t.js', mobileConfigId: '7' };
    const settings = { integrations: { liveVisualisation } } as SystemSettings;
    vi.spyOn(TestBed.inject(SettingsService), 'getSettings').mockResolvedValue(settings);
    const host = TestBed.inject(DOCUMENT).body;
    const match = { isLive: true, livescoreproId: 11, scoreframeId: 22 } as Match;
    const tracker = await TestBed.inject(MobileSoftnetService).initialize(host, match);
    const frame = host.querySelector<HTMLIFrameElement>('iframe[title=Tracker]')!;
    const post = vi.spyOn(frame.contentWindow!, 'postMessage').mockReturnValue();
    frame.dispatchEvent(new Event('load'));
    expect(post).toHaveBeenCalledWith(
      expect.objectContaining({
        id: 11,
        configId: '7',
        url: 'https://tracker.test/t.js?auto_init=false',
        iframeId: 'iframeId-1',
      }),
      'https://operator.test',
    );

    const tell = (total: number, source: Window | null, origin: string) =>
      dispatchEvent(
        new MessageEvent('message', {
          source,
          origin,
          data: { eventName: 'resize', eventData: { height: { total } } },
        }),
      );
    tell(300, frame.contentWindow, 'https://operator.test');
    tell(999, window, 'https://operator.test');
    tell(999, frame.contentWindow, 'https://evil.test');
    expect(frame.style.height).toBe('300px');

    const stopListening = vi.spyOn(globalThis, 'removeEventListener');
    tracker.remove();
    expect(frame.isConnected).toBe(false);
    expect(stopListening).toHaveBeenCalledWith('message', expect.any(Function));
  });
});
