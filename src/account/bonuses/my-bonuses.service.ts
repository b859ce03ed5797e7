import { Service, inject } from '@angular/core';
import { type Observable, map } from 'rxjs';
import { environment } from '../../environments/environment';
import type { Command } from '../../core/requests/command';
import { HttpUserManagerService } from '../../core/requests/http-user-manager.service';
import type { GrantedBonus as GrantedRecord, QueuedBonus } from '../../records/bonuses.model';
import type { Paged } from '../../records/paged.model';

/** Where an entry of the queue goes: towards its head or its end. */
export const ReorderDirection = { TOP: -1, DOWN: 1 } as const;
export type ReorderDirection = (typeof ReorderDirection)[keyof typeof ReorderDirection];

interface BonusQueueItem {
  id: number;
  product: 'casino' | 'sportsbook';
  enqueueingDate: Date | null;
  bonusAmount: number;
  bonusCurrency: string;
  status?: string;
  daysValid: number;
}

export interface GrantedBonus {
  grantDate: Date | null;
  expiryDate: Date | null;
  grantedAmount: number | string;
  status: string;
  turnoverSum: number;
  /** Turnover that sets the bonus free. */
  redemptionAmount: number;
}

const statusMap: Partial<Record<string, string>> = { Q: 'pending', A: 'applied', C: 'cancelled', F: 'failed' };

/** The wallet's bonuses of a player: those that wait in the queue and those that were granted. */
@Service()
export class MyBonusesService {
  private readonly http = inject(HttpUserManagerService);
  private readonly walletApiUrl = environment.gatewaysUrl.walletApi;

  getUserBonusQueue(page: number): Observable<Paged<BonusQueueItem>> {
    return this.read<QueuedBonus>('get-user-bonus-queue', page).pipe(
      mapRows((bonus) => ({
        id: bonus.id,
        product: ['casino', 'c'].includes(bonus.product) ? 'casino' : 'sportsbook',
        enqueueingDate: universalTime(bonus.enqueueing_date),
        bonusAmount: bonus.bonus_amount,
        bonusCurrency: bonus.bonus_currency,
        status: statusMap[bonus.status],
        daysValid: bonus.days_valid,
      })),
    );
  }

  listBonuses(page: number): Observable<Paged<GrantedBonus>> {
    return this.read<GrantedRecord>('list_bonuses', page).pipe(
      mapRows((bonus) => ({
        grantDate: universalTime(bonus.grant_date),
        expiryDate: universalTime(bonus.expiry_date),
        grantedAmount: bonus.granted_amount,
        status: bonus.status,
        turnoverSum: bonus.turnover_sum,
        redemptionAmount: bonus.redemption_amount,
      })),
    );
  }

  reorderUserBonusQueueItem(item: number, dir: ReorderDirection): Command {
    return this.send('reorder-user-bonus-queue-item', { item, dir });
  }
  cancelUserBonusQueueItem(item: number): Command {
    return this.send('cancel-user-bonus-queue-item', { item });
  }

  private read<T>(path: string, page: number): Observable<Paged<T>> {
    return this.http.get(`${this.walletApiUrl}api/user/${path}/`, { loadingBar: true, params: { page } });
  }
  private send(path: string, body: object): Command {
    const address = `${this.walletApiUrl}api/user/${path}/`;
    return this.http.post(address, this.http.createUrlEncoding(body), { loadingBar: false });
  }
}

const mapRows = <From, To>(convert: (row: From) => To) =>
  map((page: Paged<From>): Paged<To> => ({ ...page, results: page.results.map(convert) }));

/** The wallet writes "2027-03-15 14:05" and means universal time. Null for no time: a bonus without one is still listed. */
const universalTime = (text: string | null | undefined): Date | null => {
  if (!text) return null;
  const time = new Date(/^\d{4}-\d\d-\d\d \d\d:\d\d(:\d\d)?$/.test(text) ? `${text.replace(' ', 'T')}Z` : text);
  return Number.isNaN(time.getTime()) ? null : time;
};
