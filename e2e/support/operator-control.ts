import type { SelectionStatus } from '../../src/records/selection-status.ts';
import type { Market } from '../../src/records/market.model.ts';
import type { Switches } from '../../operator/switches.ts';
import type { MatchChange } from '../../operator/control/control.ts';
import type { Fault } from '../../operator/control/faults.ts';

/** Controls the stand-in server from tests. `operator/control/control.ts` explains each call. */
export class OperatorControl {
  readonly #origin: string;

  /** `origin` is the address of the stand-in server or of any page on it. */
  constructor(origin: string) {
    this.#origin = new URL(origin).origin;
  }

  async #call<Answer = unknown>(name: string, body: object = {}): Promise<Answer> {
    const answer = await fetch(`${this.#origin}/control/${name}`, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify(body),
    });
    if (!answer.ok) throw new Error(`control/${name}: ${answer.status} ${await answer.text()}`);
    return (await answer.json()) as Answer;
  }

  holdTime = () => this.#call<{ now: number; held: boolean }>('time', { held: true });
  releaseTime = () => this.#call<{ now: number; held: boolean }>('time', { held: false });
  /** Moves the server's clock forward by `ms` milliseconds and stops it there. */
  stepTime = (ms: number) => this.#call<{ now: number; held: boolean }>('time', { step: ms });

  changeMatch = (id: number, change: Omit<MatchChange, 'id'>) => this.#call('match', { id, ...change });
  playEvent = (id: number, type: string, side?: 1 | 2) => this.#call('event', { id, type, side });
  changeMarket = (id: number, change: { suspended?: boolean; visible?: boolean }) =>
    this.#call('market', { id, ...change });
  changeSelection = (id: number, change: { odds?: number; suspended?: boolean }) =>
    this.#call('selection', { id, ...change });
  addMarket = (matchId: number, name: string, selections: { name: string; odds: number }[]) =>
    this.#call<Market>('add-market', { matchId, name, selections });
  endMatch = (id: number, outcome: { score?: string; results?: Record<number, SelectionStatus> } = {}) =>
    this.#call('end', { id, ...outcome });

  failNext = (path: string, fault: Omit<Fault, 'path'>) => this.#call('fail', { path, ...fault });

  /** Ends all sessions of this account, on every device. */
  endLogins = (login: string) => this.#call('accounts/log-out', { login });

  /** Approves a mapped device for selling bets and accepting banknotes. */
  approveDevice = (name: string) => this.#call('terminal/approve', { name });

  /** Creates a won ticket that hasn't been paid out yet, and returns its code. */
  sellWonTicket = async () => (await this.#call<{ uuid: string }>('coupons/won-ticket')).uuid;

  troubleSockets = (trouble: { cut?: boolean; refuseFor?: number; answerPings?: boolean; delay?: number }) =>
    this.#call<{ connections: number }>('sockets', trouble);
  floodOdds = (perSecond: number, seconds: number, sport?: number) =>
    this.#call('flood', { perSecond, seconds, sport });

  setSwitches = (switches: Partial<Switches>) => this.#call<Switches>('switches', switches);
  /**
   * Ends all faults and floods of odds, and restarts the server's clock if the test has stopped it. Matches that the
   * test has changed stay changed.
   */
  reset = () => this.#call('reset');
}
