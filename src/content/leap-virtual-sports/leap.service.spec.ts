import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { BehaviorSubject } from 'rxjs';
import { MobileGuardService } from '../../core/device/mobile-guard.service';
import { SnackbarService } from '../../core/messages/snackbar.service';
import { SettingsService } from '../../core/sportsbook/settings.service';
import { AuthorizationService } from '../../session/authorization.service';
import { DisplayLink } from '../../session/ports';
import { LeapService } from './leap.service';

const leap = { racingId: 1, tennisId: 2, dogRaceId: 5 };

function setUp(isMobile: boolean) {
  vi.spyOn(console, 'error').mockReturnValue();
  const isLoggedIn = new BehaviorSubject<boolean | undefined>(undefined);
  const displays = { initMainDisplay: vi.fn() };
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: AuthorizationService, useValue: { isLoggedIn } },
      { provide: DisplayLink, useValue: displays },
      { provide: MobileGuardService, useValue: { isMobile } },
      { provide: SettingsService, useValue: { getSettings: async () => ({ integrations: { leap } }) } },
    ],
  });
  const service = TestBed.inject(LeapService);
  const http = TestBed.inject(HttpTestingController);
  const snack = vi.spyOn(TestBed.inject(SnackbarService), 'show');
  const shown: (string | null)[] = [];
  service.iframe.subscribe((address) => shown.push(address));
  /** Responds with a game's start page, which redirects the phone to `target`. */
  const answer = async (id: number, target: string) => {
    const isWanted = ({ url }: { url: string }) => url.includes(`games/start/${id}/?lang=pl&is_mobile=`);
    const request = await vi.waitFor(() => http.expectOne(isWanted));
    request.flush(`<body onload="window.location='${target}';return false;"></body>`);
  };
  return { service, isLoggedIn, displays, snack, shown, answer };
}

describe('LeapService', () => {
  it('shows a phone only the game requested last, and requests it again after the next login', async () => {
    const { service, isLoggedIn, shown, answer } = setUp(true);
    const first = service.updateLeap({ sportIdAttribute: 'racingId', fullscreen: true });
    const second = service.updateLeap({ sportIdAttribute: 'tennisId', fullscreen: true });
    await answer(2, 'https://games.test/tennis?token=a%20b');
    await answer(1, 'https://games.test/racing');
    await Promise.all([first, second]);
    expect(shown.filter(Boolean)).toEqual(['https://games.test/tennis?token=a%20b&mobileapp=1']);

    for (const state of [true, true]) isLoggedIn.next(state);
    expect(service.iframe.value).toBeNull();
    await answer(2, 'https://games.test/tennis');
    await vi.waitFor(() => expect(service.iframe.value).toBe('https://games.test/tennis?mobileapp=1'));

    service.closeGame();
    isLoggedIn.next(false);
    expect(service.iframe.value).toBeNull();
  });

  it.each(['javascript:alert(1)', '/relative', ''])('reports a start page that leads to "%s"', async (target) => {
    const { service, snack, shown, answer } = setUp(true);
    const opening = service.updateLeap({ sportIdAttribute: 'racingId', fullscreen: true });
    await answer(1, target);
    await opening;
    expect([shown.some(Boolean), snack.mock.calls]).toEqual([false, [[{ content: 'connection-problem' }]]]);
  });

  it('restores a terminal’s top display once after a game that used it', async () => {
    const { service, displays } = setUp(false);
    await service.updateLeap({ sportIdAttribute: 'dogRaceId', externalTopDisplay: true });
    expect([service.height.value, displays.initMainDisplay.mock.calls.length]).toEqual([900, 0]);
    service.closeGame();
    await service.updateLeap({ sportIdAttribute: 'racingId' });
    service.closeGame();
    expect(displays.initMainDisplay).toHaveBeenCalledOnce();
  });
});
