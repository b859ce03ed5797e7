import { Service, inject, signal } from '@angular/core';
import { type Observable, throwError } from 'rxjs';
import { ServerClock } from '../../../../core/requests/server-clock.service';
import { environment } from '../../../../environments/environment';
import { LocalStorageNamespace, LocalStorageService } from '../../../../core/device/local-storage.service';
import { Command, type KeyHeader, ifValid } from '../../../../core/requests/command';
import { BaseApiService } from '../../../../core/sportsbook/base-api.service';
import { eBetslipFormat } from '../../../../records/betslip.enums';
import { commands } from '../../../../session/commands';
import { PlayerSession } from '../../../../session/player-session';
import { BetsService } from '../bets/bets.service';
import { TypeSystemService } from '../types/type-system.service';
import { type BetslipRecord, writePayload } from './payload';

/** A betslip as it is stored at the sportsbook, to be paid at a counter. */
export interface ECoupon {
  /** Start of the e-coupon's last match, in ms: the e-coupon's code is of no use afterwards. */
  lastStart: number;
  payload: string;
  /** The code under which this e-coupon is stored already. */
  code?: string;
}

interface EBetslipError {
  title?: string;
  detail?: string;
}

type EBetslipResult = { state: 'stored'; id: string } | { state: 'rejected'; error: EBetslipError };

/** Stores the betslip at the sportsbook under a short code. */
@Service()
export class EBetslipService extends BaseApiService {
  private readonly bets = inject(BetsService);
  private readonly clock = inject(ServerClock);
  private readonly system = inject(TypeSystemService);
  private readonly store = inject(LocalStorageService);

  private readonly commands = commands();

  readonly showProcessingModal = signal(false);
  /**
   * Result of the last attempt to store an e-coupon, kept while the panel is closed. Closing the result's dialog resets
   * it to undefined.
   */
  readonly result = inject(PlayerSession).state<EBetslipResult | undefined>(undefined);

  /** Returns the betslip as it is now, or undefined if it is empty. */
  prepare(): ECoupon | undefined {
    const starts = this.bets.bets().map(({ match }) => Date.parse(match.date));
    if (starts.length === 0) return undefined;
    // The e-coupon is made of the stored bets, which lag behind those on the screen.
    this.bets.saveBetsToLocalStorage();
    this.system.storeSystems();
    // Bonus money isn't stored: nobody can pay with it at the counter.
    const record = this.store.getLocalStorage(LocalStorageNamespace.BETSLIP) as BetslipRecord;
    const payload =
      environment.eBetslipFormat === eBetslipFormat.STRING ? writePayload(record) : JSON.stringify(record);
    return { lastStart: Math.max(...starts), payload };
  }

  /** Stores the e-coupon. The request is sent when somebody subscribes. */
  postBetslipCache(coupon = this.prepare(), headers: KeyHeader = {}): Observable<{ id: string }> {
    if (!coupon) return throwError(() => new Error('an empty betslip has no e-coupon'));
    const ttl = Math.trunc((coupon.lastStart - this.clock.now()) / 1_000);
    const body = { ttl, payload: coupon.payload };
    return this.http.post<{ id: string }>(`${this.url}${this.betslipUrl}cache/`, body, {
      headers,
      withCredentials: true,
    });
  }

  async postBetslipCacheWithModal(): Promise<void> {
    if (this.showProcessingModal()) return;
    this.showProcessingModal.set(true);
    const coupon = this.prepare();
    const storing = new Command<{ id: string }, EBetslipError>((key) => this.postBetslipCache(coupon, key), {
      read: ifValid(isStored),
      // The request isn't repeated by itself: the player waits in front of a dialog, and can simply ask again.
      isSentOnce: true,
    });
    const result = await this.commands.send(storing);
    this.showProcessingModal.set(false);
    // A second code for the same betslip does no harm, so an unknown result needs no words of its own.
    if (result?.state === 'done') this.result.set({ state: 'stored', id: result.answer.id });
    else if (result) this.result.set({ state: 'rejected', error: result.state === 'refused' ? result.refusal : {} });
  }
}

const isStored = (body: unknown): body is { id: string } => !!(body as { id?: string } | null)?.id;
