/*
 * Tests the match visualization at three levels: the service that loads a tracker script and
 * creates the tracker, the component's handling of trackers that arrive late or fail, and the
 * animated picture shown for a match without a tracker. Services are replaced through `TestBed`
 * overrides, so each override has to precede the first injection or component creation. The
 * picture tests push updates through a shared subject, advance frames by hand with `run`, and read
 * the drawn texts from `written`.
 */
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { ScriptService } from '../../core/page/script.service';
import { SettingsService } from '../../core/sportsbook/settings.service';
import { terminalHost } from '../../native/terminal-host';
import { MatchesService } from '../../offer/store/matches.service';
import { match } from '../../offer/store/offer.fixture';
import type { Match } from '../../records/match.model';
import type { MatchUpdateEvent } from '../../records/offer-updates.model';
import type { StatsRecord } from '../../records/stats.model';
import type { SystemSettings } from '../../records/system-settings.model';
import { hasFrames, imitateBrowser, loads, missing, run, written } from './shared/scene.fixture';
import { SoftnetService, type Tracker } from './softnet.service';
import { VisualizationsComponent } from './visualizations.component';

// These values live outside `TestBed`, so they would leak into the next test if they were not
// cleared here.
afterEach(() => {
  terminalHost.TerminalAuxScreenUrl = undefined;
  globalThis.Softnetsport = undefined;
  vi.restoreAllMocks();
});

describe('SoftnetService', () => {
  const liveVisualisation = { baseUrl: 'https://t.test/live.js', configId: '1', mobileConfigId: '2' };
  const preVisualisation = { baseUrl: 'https://t.test/pre.js', configId: '3', terminalConfigId: '4' };

  // Builds the service on fake script and settings services. The overrides come before
  // `TestBed.inject`, because a module that has already been used accepts no more of them. The
  // spies are returned so that a test can change a single answer.
  function setUp(integrations: object = { liveVisualisation, preVisualisation }) {
    const addScript = vi.fn();
    const load = vi.fn(async () => [{ loaded: true }]);
    TestBed.overrideProvider(ScriptService, { useFactory: () => ({ addScript, load }) });
    TestBed.overrideProvider(SettingsService, {
      useFactory: () => ({ getSettings: async () => ({ integrations }) as SystemSettings }),
    });
    // Accepts arguments of any kind, so that the tests can check the full list with which the
    // tracker was requested.
    const create = vi.fn((..._: unknown[]): Tracker => ({ remove: () => undefined }));
    // Stands in for the global that the real script would define. `create` is an instance field
    // holding the spy, so each new generator reports to the same spy.
    globalThis.Softnetsport = { LSP: { Generator: class { create = create; } } }; // prettier-ignore
    vi.spyOn(console, 'error').mockReturnValue();
    return { addScript, load, create, service: TestBed.inject(SoftnetService) };
  }

  // The first two cases sit on either side of the width limit: at 1014 px the mobile configuration
  // '2' is used, at 1015 px the ordinary '1'. A live match is identified by `livescoreproId` (7),
  // another one by `scoreframeId` (8). The third case has no mobile configuration to fall back on
  // and gets 0; on a terminal the same settings give '4'.
  it.each([
    { isLive: true, width: 1014, script: ['sofnet-liveVisualisation', 'https://t.test/live.js'], ids: [7, '2'] },
    { isLive: true, width: 1015, script: ['sofnet-liveVisualisation', 'https://t.test/live.js'], ids: [7, '1'] },
    { isLive: false, width: 1014, script: ['sofnet-preVisualisation', 'https://t.test/pre.js'], ids: [8, 0] },
    { isLive: false, width: 1014, isTerminal: true, script: ['sofnet-preVisualisation', 'https://t.test/pre.js'], ids: [8, '4'] }, // prettier-ignore
  ])('loads $script at $width px, terminal $isTerminal', async ({ isLive, width, isTerminal, script, ids }) => {
    const { addScript, create, service } = setUp();
    vi.spyOn(document.body, 'clientWidth', 'get').mockReturnValue(width);
    // The service takes the presence of this function as the sign of a terminal, so an empty
    // function is enough.
    terminalHost.TerminalAuxScreenUrl = isTerminal ? () => undefined : undefined;
    const host = document.createElement('div');
    await service.initialize(host, match(1, { isLive, livescoreproId: 7, scoreframeId: 8 }));
    expect(addScript).toHaveBeenCalledWith(script[0], `${script[1]}?auto_init=false`);
    expect(create).toHaveBeenCalledWith(host, 'tracker1', ...ids, { lang: 'pl' });
  });

  // Separates two outcomes. A script that does not load, or a generator that throws, gives
  // `undefined`, while settings without any integration make the promise reject.
  it('returns no tracker when its script is missing or fails', async () => {
    const { load, create, service } = setUp();
    const initialize = () => service.initialize(document.createElement('div'), match(1));
    // Applies to the next call only; the second `initialize` gets the default successful load and
    // so reaches `create`.
    load.mockResolvedValueOnce([{ loaded: false }]);
    await expect(initialize()).resolves.toBeUndefined();
    create.mockImplementationOnce(() => {
      throw new Error('broken');
    });
    await expect(initialize()).resolves.toBeUndefined();
    // The service has already been injected, so the module must be reset before `setUp` can
    // override its providers again.
    TestBed.resetTestingModule();
    await expect(setUp({}).service.initialize(document.body, match(1))).rejects.toThrow();
  });
});

// Each call of `initialize` leaves its `resolve` in `answers`, so the test decides when, and in
// which order, the trackers arrive. `removed()` gives the number of `remove` calls for each
// tracker.
it('keeps one tracker in its box, and none that loads too late', async () => {
  const answers: ((tracker?: Tracker) => void)[] = [];
  const initialize = vi.fn(() => new Promise<Tracker | undefined>((resolve) => answers.push(resolve)));
  TestBed.overrideProvider(SoftnetService, { useFactory: () => ({ initialize }) });
  const fixture = TestBed.createComponent(VisualizationsComponent);
  const trackers = [1, 2, 3, 4].map(() => ({ remove: vi.fn() }));
  const removed = () => trackers.map(({ remove }) => remove.mock.calls.length);
  const show = async (id: number, livescoreproId?: number) => {
    fixture.componentRef.setInput('match', match(id, { livescoreproId }));
    await fixture.whenStable();
  };
  await show(1, 11);
  answers[0]!(trackers[0]);
  // This match has no tracker id, so `initialize` is not called and the next match takes index 1
  // in `answers`.
  await show(2);
  expect(initialize).toHaveBeenCalledTimes(1);
  await show(3, 33);
  answers[1]!(trackers[1]);
  await vi.waitFor(() => expect(removed()).toEqual([1, 0, 0, 0]));
  // Two requests are now open, at indexes 2 and 3. The later one is answered first and its tracker
  // stays; the earlier one then arrives for a match no longer shown, so its tracker is removed at
  // once.
  await show(4, 44);
  await show(5, 55);
  answers[3]!(trackers[3]);
  await vi.waitFor(() => expect(removed()).toEqual([1, 1, 0, 0]));
  answers[2]!(trackers[2]);
  await vi.waitFor(() => expect(removed()).toEqual([1, 1, 1, 0]));
  await show(6, 66);
  // The component is destroyed while request 4 is open. The shown tracker, the fourth, is removed
  // with it. The late answer reuses the first tracker, whose count therefore rises from 1 to 2.
  fixture.destroy();
  answers[4]!(trackers[0]);
  await vi.waitFor(() => expect(removed()).toEqual([2, 1, 1, 1]));
});

// The first call rejects and the second succeeds. Ten minutes of fake time leave room for further
// attempts, so a count of exactly two also shows that loading stops after a success.
it('tries again to load a tracker that failed to load', async () => {
  vi.useFakeTimers();
  const initialize = vi.fn<() => Promise<Tracker>>(async () => ({ remove: () => undefined }));
  initialize.mockRejectedValueOnce(new Error('No network'));
  TestBed.overrideProvider(SoftnetService, { useFactory: () => ({ initialize }) });
  const fixture = TestBed.createComponent(VisualizationsComponent);
  fixture.componentRef.setInput('match', match(1, { livescoreproId: 11 }));
  fixture.detectChanges();
  await vi.advanceTimersByTimeAsync(600_000);
  expect(initialize).toHaveBeenCalledTimes(2);
  vi.useRealTimers();
});

describe('the picture of a match without a tracker', () => {
  // Shared by the tests below. Its `observed` flag tells whether a picture is currently
  // subscribed.
  const matchUpdater = new Subject<MatchUpdateEvent>();

  // Shows match 1 of the given sport. With `isOnline` false, addresses containing "field" fail to
  // load, so the pitch is missing until the test empties `missing`.
  async function open(sport: string, more: Partial<Match> = {}, isOnline = true) {
    imitateBrowser();
    if (!isOnline) missing.push('field');
    TestBed.overrideProvider(MatchesService, { useFactory: () => ({ matchUpdater }) });
    const fixture = TestBed.createComponent(VisualizationsComponent);
    const sportsGroups = [{ id: 1, name: sport, label: sport }];
    const shown = match(1, { sportsGroups, participants: { home: 'Żubry', away: 'Fala' }, ...more });
    fixture.componentRef.setInput('match', shown);
    await fixture.whenStable();
    // Sends an update for the shown match unless another id is given.
    const tell = (stats: StatsRecord, id = 1) =>
      matchUpdater.next({ action: 'update', match: match(id, { sportsGroups, stats }) });
    return { fixture, shown, tell, picture: () => fixture.nativeElement.querySelector('canvas') as HTMLElement | null };
  }

  afterEach(() => vi.unstubAllGlobals());

  // Sends one event after another and checks the texts drawn for each, so the order of the updates
  // matters: whether a goal counts depends on the score known before it.
  it('follows the statistics of that match', async () => {
    const { fixture, tell, picture } = await open('football');
    // A `Subject` does not repeat earlier values, so an update sent before the picture subscribes
    // would be lost.
    await vi.waitFor(() => expect(matchUpdater.observed).toBe(true));
    // Belongs to match 2; the later check that "Gol!" was not written shows that it was ignored.
    tell({ eventType: 'goal', side: 2, score: '0:1' }, 2);
    tell({ eventType: 'corner', side: 1 });
    await vi.waitFor(() => {
      run(120);
      expect(written).toContain('Rzut rożny');
    });
    // An update without an event type and one with an unknown type must both pass without
    // disturbing the events after them.
    tell({ score: '1:0' });
    tell({ eventType: 'constellation', score: '1:0' });
    tell({ eventType: 'period', period: 1, score: '1:0' });
    run(2000);
    tell({ eventType: 'period', period: 2, score: '1:0' });
    run(2000);
    expect(written).toEqual(expect.arrayContaining(['Żubry', 'Przerwa', '2 połowa']));
    expect(written).not.toContain('Gol!');
    // The score goes from 1:0 to 1:1, so this goal is announced.
    tell({ eventType: 'goal', side: 2, period: 1, score: '1:1' });
    run(2000);
    expect(written).toContain('Gol!');
    // `written` collects texts over the whole test; emptying it lets the next checks see only what
    // follows.
    written.length = 0;
    // The score falls back from 1:1 to 1:0, so the goal event adds no goal. The picture shows the
    // current period instead.
    tell({ eventType: 'goal', side: 2, period: 1, score: '1:0' });
    run(2000);
    expect(written).toContain('1 połowa');
    expect(written).not.toContain('Gol!');
    expect(picture()).not.toBeNull();
    // Destroying the component must end both the subscription and the requests for animation
    // frames.
    fixture.destroy();
    expect([matchUpdater.observed, hasFrames()]).toEqual([false, false]);
  });

  it('begins with the latest event, and stays when the match gets a tracker later', async () => {
    const initialize = vi.fn(async () => ({ remove: () => undefined }));
    TestBed.overrideProvider(SoftnetService, { useFactory: () => ({ initialize }) });
    const { fixture, shown, tell, picture } = await open('football', { stats: { eventType: 'offside', side: 1 } });
    // The test has not advanced any frames yet, so this event replaces the offside from the
    // initial statistics before anything is drawn.
    tell({ eventType: 'red_card', side: 1 });
    await vi.waitFor(() => {
      run(120);
      expect(written).toContain('Czerwona kartka');
    });
    expect(written).not.toContain('Spalony');
    // The same match with a tracker id added: the tracker is requested, yet the picture already on
    // show remains.
    fixture.componentRef.setInput('match', { ...shown, livescoreproId: 7 });
    await fixture.whenStable();
    expect(initialize).toHaveBeenCalledOnce();
    expect(picture()).not.toBeNull();
    fixture.destroy();
  });

  it('appears by itself if its pitch loads only later', async () => {
    const { fixture, picture } = await open('tennis', {}, false);
    await vi.waitFor(() => expect(loads.some((address) => address.includes('field'))).toBe(true));
    // Lets the failed load finish first; otherwise the picture could be absent merely because
    // loading was still under way.
    await new Promise((resolve) => setTimeout(resolve));
    expect(picture()).toBeNull();
    // Makes the pitch available again. The `online` event is what prompts the new attempt.
    missing.length = 0;
    dispatchEvent(new Event('online'));
    await vi.waitFor(() => expect(picture()).not.toBeNull());
    fixture.destroy();
  });

  it('is missing for a sport without an animated picture', async () => {
    const { fixture, picture } = await open('chess');
    // Waits for the animation module, so that the missing canvas is a decision about the sport and
    // not just a slow import.
    await import('./match-animation');
    await fixture.whenStable();
    expect([picture(), matchUpdater.observed]).toEqual([null, false]);
    fixture.destroy();
  });
});
