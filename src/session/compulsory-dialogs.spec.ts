import { Component, Injector, runInInjectionContext, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, RouterOutlet, provideRouter } from '@angular/router';
import { Subject, firstValueFrom, of } from 'rxjs';
import type { BalanceInfo, UserInfo } from '../records/session.model';
import { BackbuttonService } from '../core/device/backbutton.service';
import { DialogOutletService } from '../core/dialogs/dialog-outlet.service';
import { ModalService } from '../ui/dialogs/modal.service';
import { CompulsoryDialogs } from './compulsory-dialogs.service';
import { PlayerSession } from './player-session';

@Component({ template: '' })
class Page {}
@Component({ imports: [RouterOutlet], template: '<router-outlet /><router-outlet name="modal" />' })
class Root {}

const PLAYER = { login: 'nowy', user_type: 'p', gdpr_agreements: true, has_limits: true } as UserInfo;
const MONEY = { balance: 5 } as BalanceInfo;
const REALITY = { played_hours: 1, bets: 2, wins: 1, sum: -1 };
const INCREASES = [{ pk: 1, type: 'deposit', period: 'D', value: 5 }];
const TERMS = 'accept-new-terms';
const CONSENTS = 'general-data-protection-regulation';
const LIMITS = 'responsible-gaming-set-limits';

const settle = () => new Promise((resolve) => setTimeout(resolve, 50));

describe('CompulsoryDialogs', () => {
  let queue: CompulsoryDialogs;
  let dialogs: DialogOutletService;
  let router: Router;

  beforeEach(async () => {
    TestBed.configureTestingModule({
      providers: [
        provideRouter([
          { path: ':dialog', outlet: 'modal', component: Page },
          { path: '**', component: Page },
        ]),
      ],
    });
    TestBed.createComponent(Root);
    queue = TestBed.inject(CompulsoryDialogs);
    dialogs = TestBed.inject(DialogOutletService);
    router = TestBed.inject(Router);
  });

  const info = async (flags: Partial<UserInfo> = {}) => {
    queue.handleInfo({ ...PLAYER, ...flags });
    await settle();
    return dialogs.current;
  };
  const balance = async (notices: Partial<BalanceInfo> = {}) => {
    queue.handleBalance({ ...MONEY, ...notices });
    await settle();
    return dialogs.current;
  };
  const close = async () => {
    await dialogs.close();
    await settle();
    return dialogs.current;
  };
  const start = (address = '/pl') => router.navigateByUrl(address);

  it.each<[Partial<UserInfo>, string[]]>([
    [{ gdpr_agreements: undefined, has_limits: undefined }, []],
    [{ restore_password: true, has_limits: false }, [LIMITS, 'restart-password']],
    [{ accept_new_terms: true, parent_id: 7, has_limits: false }, [LIMITS]],
    [{ accept_new_terms: true, user_type: 'm', has_limits: false }, [LIMITS]],
  ])('opens one dialog after another for a user with %o', async (flags, expected) => {
    await start();
    const seen: unknown[] = [];
    for (let now = await info(flags); now; now = await close()) seen.push(now);
    expect(seen).toEqual(expected);
    expect(await info(flags), 'closed without an answer').toBe(expected[0]);
  });

  it("opens no dialog for a terminal's own account", async () => {
    await start();
    expect(await info({ user_type: 't', gdpr_agreements: false })).toBeUndefined();
    expect(await balance({ reality_check: REALITY })).toBeUndefined();
  });

  it('opens dialogs in its own order, whatever was asked for first, and replaces no open one', async () => {
    await start();
    queue.wantPinSetUp(true);
    expect(
      await balance({ reality_check: REALITY, confirm_limits: INCREASES }),
      'the info may ask too',
    ).toBeUndefined();
    expect(await info({ parallel_limits_popup: true })).toBe('parallel-limits-modal');
    expect(await info({ parallel_limits_popup: true, accept_new_terms: true })).toBe('parallel-limits-modal');
    queue.markAnswered('parallel-limits-modal');
    expect(await close()).toBe(TERMS);
    queue.markAnswered(TERMS);
    expect(await close()).toBe('login-mobile');
    expect(router.url).toContain('setUpPin=true');
    expect(await close()).toBe('confirm-limits-modal');
    expect(await close()).toBe('reality-check');
    expect(queue.takeRealityCheck()).toEqual(REALITY);
    expect(await close()).toBeUndefined();
  });

  it('shows a repeated reality check once for each login, even after a reload and in other tabs', async () => {
    await start();
    const session = 'first login';
    await info({ session });
    expect(await balance({ reality_check: REALITY })).toBe('reality-check');
    queue.takeRealityCheck();
    await close();
    expect(await balance({ reality_check: { ...REALITY } })).toBeUndefined();

    const openTab = (id: string, reality_check = REALITY) => {
      const tab = runInInjectionContext(TestBed.inject(Injector), () => new CompulsoryDialogs());
      tab.handleInfo({ ...PLAYER, session: id });
      tab.handleBalance({ ...MONEY, reality_check });
      return tab;
    };
    expect(openTab(session).isDue('reality-check')).toBe(false);
    const newer = openTab(session, { ...REALITY, played_hours: 2 });
    expect(newer.isDue('reality-check')).toBe(true);
    newer.takeRealityCheck();
    await settle();
    await close();
    expect(await info({ session }), 'the older one, after another tab has shown the newer one').toBeUndefined();
    expect(openTab('second login').isDue('reality-check')).toBe(true);
  });

  it.each([
    { dialog: TERMS, flags: { accept_new_terms: true } },
    { dialog: CONSENTS, flags: { gdpr_agreements: false } },
    { dialog: 'parallel-limits-modal', flags: { parallel_limits_popup: true } },
  ] as const)('reopens $dialog until it is answered', async ({ dialog, flags }) => {
    await info(flags);
    expect(dialogs.current, 'no page stands yet').toBeUndefined();
    await start();
    await settle();
    expect(dialogs.current).toBe(dialog);
    await router.navigateByUrl('/pl/wyniki');
    await settle();
    expect(router.url).toBe(`/pl/wyniki(modal:${dialog})`);
    expect(TestBed.inject(BackbuttonService).count, 'takes the back button').toBe(1);
    queue.markAnswered(dialog);
    expect(TestBed.inject(BackbuttonService).count).toBe(0);
    expect(await close()).toBeUndefined();
  });

  it('disables going back from the next dialog only after that dialog has opened', async () => {
    await start();
    expect(await info({ accept_new_terms: true, parallel_limits_popup: true })).toBe(TERMS);
    queue.markAnswered(TERMS);
    const taken: string[] = [];
    TestBed.inject(BackbuttonService).changed.subscribe(() => taken.push(router.url));
    // As often happens in the app, `resume()` is called while the queue's dialog is still opening.
    router.events.subscribe(() => queue.resume());
    await close();
    expect(taken).toEqual(['/pl(modal:parallel-limits-modal)']);
  });

  it('believes the answer to the latest request, not the answer that arrives last', async () => {
    await start();
    const ask = (flags: Partial<UserInfo>) => {
      const answer = new Subject<UserInfo>();
      void firstValueFrom(answer.pipe(queue.withRequestOrder())).then((record) => queue.handleInfo(record));
      return async () => {
        answer.next({ ...PLAYER, ...flags });
        await settle();
      };
    };
    const [early, late] = [ask({ has_limits: false }), ask({ restore_password: true })];
    await late();
    await early();
    expect(dialogs.current).toBe('restart-password');
    const underWay = ask({ restore_password: true });
    queue.markAnswered('restart-password');
    await close();
    await underWay();
    expect(dialogs.current).toBeUndefined();
    // A response that isn't an object must not cause an error.
    await firstValueFrom(of(null as unknown as UserInfo).pipe(queue.withRequestOrder()));
  });

  it.each(['cashvio', 'success', 'error', 'confirmation', 'registration-confirmation'])(
    'waits until the dialog %s is closed',
    async (own) => {
      await start();
      await dialogs.open(own);
      expect(await info({ accept_new_terms: true })).toBe(own);
      expect(await close()).toBe(TERMS);
    },
  );

  it("replaces the phone's login", async () => {
    await start();
    await dialogs.open('login-mobile');
    expect(await info({ accept_new_terms: true })).toBe(TERMS);
  });

  it('waits for a dialog that a page shows by itself, and for one that is still opening', async () => {
    await start();
    const frame = { visible: signal(true), isComing: signal(false) };
    TestBed.inject(ModalService).add({ component: Page, data: frame as never });
    expect(await info({ restore_password: true })).toBeUndefined();
    frame.visible.set(false);
    await settle();
    expect(dialogs.current).toBe('restart-password');
    expect(await close()).toBeUndefined();

    const opening = router.navigateByUrl('/pl/platnosci(modal:success)');
    queue.handleInfo({ ...PLAYER, accept_new_terms: true });
    await opening;
    await settle();
    expect(dialogs.current).toBe('success');
  });

  it.each([
    'wyp%C5%82ata',
    'oczekujace-wyplaty',
    'historia',
    '../regulamin/start',
    '../ustawienia/profil',
    '../ustawienia/moje-dokumenty',
    '../ustawienia/moje-documenty-mobile',
  ])('shows neither the new terms on %s nor the dialogs that wait for them', async (page) => {
    await start();
    const flags = { accept_new_terms: true, has_limits: false };
    expect(await info(flags)).toBe(TERMS);
    await start(new URL(page, 'https://app.test/pl/platnosci/').pathname);
    expect(await info(flags)).toBeUndefined();
    expect(await balance({ reality_check: REALITY })).toBe('reality-check');
    queue.takeRealityCheck();
    expect(await close()).toBeUndefined();
    await start();
    await settle();
    expect(dialogs.current).toBe(TERMS);
  });

  it.each(['ustawienia/moje-limity', 'ustawienia/odpowiedzialna-gra', 'platnosci/wplata'])(
    'doesn’t ask for limits on %s, where the player can set them',
    async (page) => {
      await start(`/pl/${page}`);
      expect(await info({ has_limits: false })).toBeUndefined();
      await start();
      await settle();
      expect(dialogs.current).toBe(LIMITS);
    },
  );

  it.each([
    { dialog: LIMITS, ask: () => info({ has_limits: false }) },
    { dialog: 'confirm-limits-modal', ask: () => balance({ confirm_limits: INCREASES }) },
    { dialog: 'reality-check', ask: () => balance({ reality_check: REALITY }) },
  ])('still knows that $dialog is open after the page below it has changed', async ({ dialog, ask }) => {
    await start();
    await info();
    const openOverNextPage = async () => {
      expect(await ask()).toBe(dialog);
      queue.takeRealityCheck();
      await dialogs.changePage('/pl/wyniki');
      await settle();
    };
    await openOverNextPage();
    if (dialog !== 'reality-check') expect(await ask()).toBe(dialog);
    expect(await close()).toBeUndefined();

    TestBed.inject(PlayerSession).change();
    await info({ session: 'next login' });
    await openOverNextPage();
    TestBed.inject(PlayerSession).change();
    await settle();
    expect(dialogs.current, 'its player has gone').toBeUndefined();
  });

  it('opens a dialog later if another one has opened in its place', async () => {
    await start();
    await info();
    queue.handleBalance({ ...MONEY, confirm_limits: INCREASES });
    void dialogs.open('error');
    await settle();
    expect(dialogs.current).toBe('error');
    expect(await close()).toBe('confirm-limits-modal');
  });

  it("doesn't ask again about limit increases that were left unanswered, but asks about later ones", async () => {
    const asked = { confirm_limits: INCREASES };
    await start();
    await info();
    expect(await balance(asked)).toBe('confirm-limits-modal');
    await close();
    expect(await balance(asked)).toBeUndefined();
    await balance();
    expect(await balance(asked)).toBe('confirm-limits-modal');
    await close();
    TestBed.inject(PlayerSession).change();
    await info();
    expect(await balance(asked)).toBe('confirm-limits-modal');
  });

  it('drops all dialogs when the player leaves', async () => {
    const session = TestBed.inject(PlayerSession);
    await start();
    queue.wantPinSetUp(true);
    await info({ accept_new_terms: true });
    await balance({ reality_check: REALITY, confirm_limits: INCREASES });
    session.change();
    await settle();
    expect([dialogs.current, queue.takeRealityCheck(), queue.confirmLimits.value]).toEqual([
      undefined,
      undefined,
      undefined,
    ]);
    expect(await info()).toBeUndefined();

    // The dialog must close and open again for the next player. Otherwise, it would still show what the last player
    // typed.
    const opened: string[] = [];
    router.events.subscribe(() => opened.push(router.url));
    await info({ has_limits: false });
    session.change();
    expect(await info({ has_limits: false })).toBe(LIMITS);
    expect(opened).toContain('/pl');
    expect(opened.at(-1)).toBe(`/pl(modal:${LIMITS})`);
  });
});
