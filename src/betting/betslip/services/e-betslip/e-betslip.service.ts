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

/** A betslip that the sportsbook stores, so that it can be paid at a counter. */
export interface ECoupon {
  /** Start of the last match, as a timestamp in milliseconds. The e-coupon expires at this time. */
  lastStart: number;
  payload: string;
  /** Code of the e-coupon, if it has already been stored. */
  code?: string;
}

interface EBetslipError {
  title?: string;
  detail?: string;
}

type EBetslipResult = { state: 'stored'; id: string } | { state: 'rejected'; error: EBetslipError };

@Service()
export class EBetslipService extends BaseApiService {
  private readonly bets = inject(BetsService);
  private readonly clock = inject(ServerClock);
  private readonly system = inject(TypeSystemService);
  private readonly store = inject(LocalStorageService);

  private readonly commands = commands();

  readonly showProcessingModal = signal(false);
  /**
   * Result of the last attempt to store an e-coupon. Undefined after the player has closed the dialog with the result.
   */
  readonly result = inject(PlayerSession).state<EBetslipResult | undefined>(undefined);

  /** Prepares an e-coupon from the current betslip. Returns undefined if the betslip is empty. */
  prepare(): ECoupon | undefined {
    const starts = this.bets.bets().map(({ match }) => Date.parse(match.date));
    if (starts.length === 0) return undefined;
    // The e-coupon is created from the stored betslip, so the latest changes must be saved first.
    this.bets.saveBetsToLocalStorage();
    this.system.storeSystems();
    // An e-coupon must not contain bonus money, because that can't be used at the counter. The stored betslip never
    // contains any, so nothing has to be removed here.
    const record = this.store.getLocalStorage(LocalStorageNamespace.BETSLIP) as BetslipRecord;
    const payload =
      environment.eBetslipFormat === eBetslipFormat.STRING ? writePayload(record) : JSON.stringify(record);
    return { lastStart: Math.max(...starts), payload };
  }

  /** The request isn't sent until the observable is subscribed to. */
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
      // The request isn't repeated automatically, because the player is waiting and can try again himself.
      isSentOnce: true,
    });
    const result = await this.commands.send(storing);
    this.showProcessingModal.set(false);
    // An unknown result is shown as an error. The player can safely try again: at worst, the betslip is stored twice.
    if (result?.state === 'done') this.result.set({ state: 'stored', id: result.answer.id });
    else if (result) this.result.set({ state: 'rejected', error: result.state === 'refused' ? result.refusal : {} });
  }
}

const isStored = (body: unknown): body is { id: string } => !!(body as { id?: string } | null)?.id;
