import { TestBed } from '@angular/core/testing';
import type { Match } from '../../records/match.model';
import { VisibilityService } from './visibility.service';
import { WebsocketService } from './websocket.service';

class FakeSocket {
  static readonly OPEN = 1;
  static all: FakeSocket[] = [];
  static get last(): FakeSocket {
    return FakeSocket.all.at(-1) as FakeSocket;
  }
  readyState = 0;
  sent: string[] = [];
  onopen?: () => void;
  onclose?: () => void;
  onmessage?: (event: { data: string }) => void;

  constructor(readonly url: string) {
    FakeSocket.all.push(this);
  }
  open(): void {
    this.readyState = FakeSocket.OPEN;
    this.onopen?.();
  }
  lose(): void {
    this.readyState = 3;
    this.onclose?.();
  }
  close(): void {
    this.lose();
  }
  send(text: string): void {
    this.sent.push(text);
  }
  say(message: unknown): void {
    this.onmessage?.({ data: typeof message === 'string' ? message : JSON.stringify(message) });
  }
  /**
   * The messages that the service has sent, abbreviated: `+matches {"_sports_group":5}` subscribes, `-markets …`
   * unsubscribes.
   */
  get requests(): string[] {
    return this.sent.map((text) => {
      const { action, channel, params } = JSON.parse(text);
      if (action === 'ping') return 'ping';
      return `${action === 'subscribe' ? '+' : '-'}${channel} ${JSON.stringify(params.filter)}`;
    });
  }
}

const item = (id: number, channel: string, more: Partial<Match> = {}) => ({ channel, id, primaryMarkets: [], ...more });

describe('WebsocketService', () => {
  let live: WebsocketService;
  let visibility: VisibilityService;

  beforeEach(() => {
    vi.useFakeTimers();
    vi.spyOn(Math, 'random').mockReturnValue(0);
    vi.stubGlobal('WebSocket', FakeSocket);
    FakeSocket.all = [];
    visibility = TestBed.inject(VisibilityService);
    live = TestBed.inject(WebsocketService);
  });
  afterEach(() => {
    TestBed.resetTestingModule();
    vi.useRealTimers();
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  });

  it('counts the subscribers of each channel, even while the socket is closed', () => {
    live.subscribe('matches', 5);
    live.subscribe('matches', 'live');
    live.subscribe('markets', 812);
    live.unsubscribe('markets', 812);
    live.unsubscribe('markets', 812);
    FakeSocket.last.open();
    expect(FakeSocket.last.requests).toEqual(['+matches {"_sports_group":5}', '+matches {"_sports_group":"live"}']);

    FakeSocket.last.sent = [];
    live.subscribe('matches', 5);
    live.unsubscribe('matches', 5);
    expect(FakeSocket.last.requests).toEqual([]);
    live.unsubscribe('matches', 5);
    live.subscribe('markets', 812);
    live.subscribe('user', '00123');
    expect(FakeSocket.last.requests).toEqual([
      '-matches {"_sports_group":5}',
      '+markets {"_sport_event":812}',
      '+user {"session_id":"00123"}',
    ]);

    const reopened = vi.fn();
    live.reopened$.subscribe(reopened);
    vi.advanceTimersByTime(2000);
    FakeSocket.last.lose();
    live.unsubscribe('markets', 812);
    FakeSocket.last.open();
    expect(FakeSocket.last.requests).toEqual(['+matches {"_sports_group":"live"}', '+user {"session_id":"00123"}']);
    expect(reopened).toHaveBeenCalledOnce();
  });

  it('tries again after T, 2T, 4T … until a socket opens, and at once when the network returns', () => {
    const attemptsAt = (time: number) => {
      vi.advanceTimersByTime(time);
      return FakeSocket.all.length;
    };
    expect([attemptsAt(999), attemptsAt(1), attemptsAt(1999), attemptsAt(1), attemptsAt(4000)]).toEqual([
      1, 2, 2, 3, 4,
    ]);
    window.dispatchEvent(new Event('online'));
    expect(FakeSocket.all).toHaveLength(5);
    FakeSocket.last.open();
    window.dispatchEvent(new Event('online'));
    vi.advanceTimersByTime(4000);
    expect(FakeSocket.all).toHaveLength(5);
  });

  it('never waits longer than a minute between two attempts', () => {
    vi.advanceTimersByTime(3_600_000);
    const tries = FakeSocket.all.length;
    vi.advanceTimersByTime(60_000);
    expect(FakeSocket.all).toHaveLength(tries + 1);
  });

  it('replaces a socket that leaves two pings unanswered, and only that one', () => {
    FakeSocket.last.open();
    vi.advanceTimersByTime(5000);
    FakeSocket.last.say({ action: 'pong' });
    vi.advanceTimersByTime(10_000);
    expect(FakeSocket.all).toHaveLength(1);
    vi.advanceTimersByTime(5000);
    expect(FakeSocket.all).toHaveLength(2);
    expect(FakeSocket.all[0]?.requests).toEqual(['ping', 'ping', 'ping']);

    // If the old socket opens after it was replaced, nobody must be notified.
    const opened = vi.fn();
    live.opened$.subscribe(opened);
    FakeSocket.all[0]?.open();
    expect(opened).not.toHaveBeenCalled();
  });

  it('reconnects at once after a lost connection, but waits longer each time the server closes the new one', () => {
    FakeSocket.last.open();
    vi.advanceTimersByTime(2000);
    FakeSocket.last.lose();
    expect(FakeSocket.all).toHaveLength(2);

    const loseAgainAfter = (time: number) => {
      FakeSocket.last.open();
      FakeSocket.last.lose();
      vi.advanceTimersByTime(time - 1);
      const early = FakeSocket.all.length;
      vi.advanceTimersByTime(1);
      return FakeSocket.all.length - early;
    };
    expect([loseAgainAfter(1000), loseAgainAfter(2000), loseAgainAfter(4000)]).toEqual([1, 1, 1]);
  });

  it('reports a lost connection after 5 s, but never while the app is paused', () => {
    const emitted: boolean[] = [];
    live.isLost$.subscribe((isLost) => emitted.push(isLost));
    FakeSocket.last.open();
    vi.advanceTimersByTime(6000);
    window.dispatchEvent(new Event('offline'));
    vi.advanceTimersByTime(4999);
    expect(emitted).toEqual([false]);
    vi.advanceTimersByTime(1);
    FakeSocket.last.open();
    expect(emitted).toEqual([false, true, false]);
    visibility.activityChangeSubject$.next(false);
    vi.advanceTimersByTime(60_000);
    expect(emitted).toHaveLength(3);
  });

  it('closes the socket while the app is paused and opens a new one when it resumes', () => {
    FakeSocket.last.open();
    vi.advanceTimersByTime(10_000);
    visibility.activityChangeSubject$.next(false);
    expect(FakeSocket.last.readyState).toBe(3);
    vi.advanceTimersByTime(60_000);
    expect(FakeSocket.all).toHaveLength(1);
    visibility.activityChangeSubject$.next(true);
    FakeSocket.last.open();
    vi.advanceTimersByTime(5000);
    expect(FakeSocket.all).toHaveLength(2);
  });

  describe('routing', () => {
    const lists: Record<string, number[]> = { matches_1: [7, 8], 'matches_5,matches_10': [7], matches_live: [] };
    let updates: string[];

    beforeEach(() => {
      FakeSocket.last.open();
      updates = [];
      live.getChannels = (channel) => Object.keys(lists).filter((key) => key.split(',').includes(channel));
      live.getMatch = (list, id) => (lists[list]?.includes(id) ? ({ id } as Match) : undefined);
      live.hasMarket = (id) => id === 1;
      live.addMatch.subscribe(({ list, incoming }) => updates.push(`add ${list} ${incoming.id}`));
      live.updateMatch.subscribe(({ list, incoming }) =>
        updates.push(`update ${list} ${incoming.id} ${incoming.rank}`),
      );
      live.copyMatch.subscribe(({ list, match }) => updates.push(`copy ${list} ${match.id}`));
      live.addMarket.subscribe(({ incoming }) => updates.push(`add market ${incoming.id}`));
      live.updateMarket.subscribe(({ incoming }) => updates.push(`update market ${incoming.id}`));
      live.addSportsGroup.subscribe(({ incoming }) => updates.push(`add group ${incoming.id}`));
      live.updateSportsGroup.subscribe(({ incoming }) => updates.push(`update group ${incoming.id}`));
      live.myBet$.subscribe(({ betslipId }) => updates.push(`offer ${betslipId}`));
      live.personalWs$.subscribe(({ id }) => updates.push(`print ${id}`));
    });

    it.each([
      ['a listed match', item(7, 'matches_10', { rank: 3 }), 'update matches_5,matches_10 7 3'],
      ['a match of the all-live list', item(8, 'matches_5'), 'copy matches_5,matches_10 8'],
      ['a new match', item(9, 'matches_1'), 'add matches_1 9'],
      ['an unlisted top match', item(9, 'matches_live', { rank: 3 }), 'update matches_live 9 3'],
      ['a known market', { channel: 'markets_7', id: 1, selections: [] }, 'update market 1'],
      ['a new market', { channel: 'markets_7', id: 2, selections: [] }, 'add market 2'],
      ['an early cash-out offer', { channel: 'user_a', data: { betslipId: 4, value: 2.5, active: true } }, 'offer 4'],
      ['a coupon', { channel: 'user_a', data: { id: 4 } }, 'print 4'],
      ['an offer withdrawn without a value', { channel: 'user_a', data: { betslipId: 4, value: 0 } }, undefined],
      ['a sports group before the list has loaded', { channel: 'sportsGroups_1', id: 5, count: {} }, undefined],
    ])('passes %s to the right stream, if any', (_, message, expected) => {
      FakeSocket.last.say(message);
      expect(updates).toEqual(expected ? [expected] : []);
    });

    it('drops malformed messages with one warning each and keeps working', () => {
      const warn = vi.spyOn(console, 'warn').mockReturnValue();
      const senseless = [
        '{',
        'null',
        {},
        { channel: 'matches_1', id: 7 },
        { channel: 'markets_7', id: 1, selections: [{}] },
      ];
      senseless.forEach((message) => FakeSocket.last.say(message));
      expect(warn).toHaveBeenCalledTimes(senseless.length);
      FakeSocket.last.say(item(7, 'matches_1'));
      expect(updates).toHaveLength(1);
    });

    it('holds the latest update per list and id while the page is hidden', () => {
      visibility.visibilityChangeSubject$.next(false);
      for (const rank of [1, 2, 3]) FakeSocket.last.say(item(7, 'matches_1', { rank }));
      FakeSocket.last.say(item(7, 'matches_5', { rank: 4 }));
      FakeSocket.last.say(item(8, 'matches_1', { rank: 5 }));
      FakeSocket.last.say(item(7, 'matches_1', { rank: 6 }));
      expect(updates).toEqual([]);
      visibility.visibilityChangeSubject$.next(true);
      visibility.visibilityChangeSubject$.next(true);
      expect(updates).toEqual(['update matches_1 7 6', 'update matches_5,matches_10 7 4', 'update matches_1 8 5']);
    });

    it('drops the held updates when the connection is lost, as they would overwrite newer data', () => {
      visibility.visibilityChangeSubject$.next(false);
      FakeSocket.last.say(item(7, 'matches_1'));
      vi.advanceTimersByTime(2000);
      FakeSocket.last.lose();
      FakeSocket.last.open();
      FakeSocket.last.say(item(8, 'matches_1', { rank: 2 }));
      visibility.visibilityChangeSubject$.next(true);
      expect(updates).toEqual(['update matches_1 8 2']);
    });

    it('emits the oldest held updates if too many pile up while the page is hidden', () => {
      visibility.visibilityChangeSubject$.next(false);
      for (let id = 100; id < 1102; id++) FakeSocket.last.say(item(id, 'matches_1'));
      expect(updates).toEqual(['add matches_1 100', 'add matches_1 101']);
    });
  });
});
