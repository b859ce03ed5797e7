import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { config } from '../../environments/config';
import { environment } from '../../environments/environment';
import { AppVersionService } from '../../core/app-version/app-version.service';
import { isPackageAddress } from '../../core/app-version/package-address';
import { downloadPackage } from '../../core/app-version/package-download';

const [major, minor] = config.version.split('.').map(Number) as [number, number];

const answer = (body: object) => {
  TestBed.inject(HttpTestingController).expectOne(environment.mobileApp.versionUrl).flush(body);
  return new Promise((resolve) => setTimeout(resolve));
};

describe('AppVersionService', () => {
  beforeEach(() => {
    globalThis.quorvaBridge = {};
    TestBed.configureTestingModule({
      providers: [provideRouter([]), provideHttpClient(), provideHttpClientTesting()],
    });
  });
  afterEach(() => (globalThis.quorvaBridge = undefined));

  it.each([
    { version: config.version, blocks: false, offers: false },
    { version: `${major}.${minor + 1}.0`, blocks: false, offers: true },
    { version: '4.9.9', blocks: false, offers: true },
    { version: '1000.0.0', blocks: true, offers: false },
    { version: major + 1, blocks: true, offers: false },
    { version: 'latest', blocks: false, offers: false },
    { version: undefined, blocks: false, offers: false },
  ])(
    'with version $version published: blocks the app: $blocks, offers an update: $offers',
    async ({ version, blocks, offers }) => {
      const navigate = vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(true);
      const service = TestBed.inject(AppVersionService);
      await answer({ version });
      expect([service.blockApp.value, service.updateApp.value]).toEqual([blocks, offers]);
      expect(navigate.mock.calls).toEqual(blocks ? [['/pl/wersja-aplikacji']] : []);
    },
  );

  it('never requests the published version outside the phone app', () => {
    globalThis.quorvaBridge = undefined;
    TestBed.inject(AppVersionService);
    document.dispatchEvent(new Event('visibilitychange'));
    TestBed.inject(HttpTestingController).verify();
  });

  it('checks the version again when the app is reopened, keeps it blocked, and doesn’t interrupt a download', async () => {
    const router = TestBed.inject(Router);
    const navigate = vi.spyOn(router, 'navigateByUrl').mockResolvedValue(true);
    const service = TestBed.inject(AppVersionService);
    await answer({ version: '1000.0.0' });
    vi.spyOn(router, 'url', 'get').mockReturnValue('/in-app-browser?url=new.apk');
    document.dispatchEvent(new Event('visibilitychange'));
    await answer({ version: '1000.0.0' });
    expect(navigate).toHaveBeenCalledOnce();
    document.dispatchEvent(new Event('visibilitychange'));
    await answer({ version: config.version });
    expect(service.blockApp.value).toBe(true);
  });
});

describe('isPackageAddress', () => {
  const site = 'https://operator.test/site/';
  it.each([
    { address: 'https://operator.test/site/mobile/a.apk', expected: true },
    { address: 'https://operator.test/a.apk?v=2', expected: true },
    { address: 'http://operator.test/a.apk', expected: false },
    { address: 'https://evil.test/a.apk', expected: false },
    { address: 'https://operator.test.evil.test/a.apk', expected: false },
    { address: 'https://operator.test@evil.test/a.apk', expected: false },
    { address: 'https://operator.test/?next=a.apk', expected: false },
    { address: 'javascript:a.apk', expected: false },
    { address: '', expected: false },
  ])('$address: $expected', ({ address, expected }) => {
    expect(isPackageAddress(address, site, true)).toBe(expected);
  });

  it('accepts an unencrypted address on localhost in development builds only', () => {
    const local = 'http://localhost:4300/site/a.apk';
    expect(
      [true, false].map((development) => isPackageAddress(local, 'http://localhost:4300/site/', development)),
    ).toEqual([true, false]);
  });
});

describe('downloadPackage', () => {
  let content: Uint8Array<ArrayBuffer> | string;
  beforeEach(() => {
    content = new Uint8Array(200);
    content.set([0x50, 0x4b, 3, 4]);
  });
  const serve = (status: number, headers: Record<string, string>) =>
    vi.stubGlobal('fetch', async () => new Response(content, { status, headers }));
  afterEach(() => void vi.unstubAllGlobals());

  it.each([
    { headers: { 'Content-Length': '200' }, progress: [0, 100] },
    { headers: {}, progress: [null] },
  ])('reports its progress with the headers $headers', async ({ headers, progress }) => {
    serve(200, headers as Record<string, string>);
    const seen: (number | null)[] = [];
    const file = await downloadPackage('https://operator.test/a.apk', (percent) => seen.push(percent));
    expect([file.size, seen]).toEqual([200, progress]);
  });

  it('rejects a failed answer, and a web page in place of a package', async () => {
    serve(404, {});
    const download = () => downloadPackage('https://operator.test/a.apk', () => undefined);
    await expect(download()).rejects.toThrow('404');
    content = '<!doctype html>';
    serve(200, {});
    await expect(download()).rejects.toThrow('Pobrany plik');
  });
});
