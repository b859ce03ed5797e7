import { Service, inject } from '@angular/core';
import { type Observable, map } from 'rxjs';
import type { Command } from '../../core/requests/command';
import type { GrantedBonus, QueuedBonus } from '../../records/bonuses.model';
import type { Paged } from '../../records/paged.model';
import { type ReorderDirection, WalletService } from './wallet.service';

interface BonusQueueItem {
  id: number;
  product: 'casino' | 'sportsbook';
  enqueueingDate: Date | null;
  bonusAmount: number;
  bonusCurrency: string;
  status?: string;
  daysValid: number;
}

interface GrantedBonusItem {
  grantDate: Date | null;
  expiryDate: Date | null;
  grantedAmount: number | string;
  status: string;
  turnoverSum: number;
  /** The turnover that the player must reach before the bonus money is his own. */
  redemptionAmount: number;
}

const statusMap: Partial<Record<string, string>> = { Q: 'pending', A: 'applied', C: 'cancelled', F: 'failed' };

/** Reads and changes the player's bonuses for the pages in `./my-bonuses`. */
@Service()
export class MyBonusesService {
  private readonly walletService = inject(WalletService);

  getUserBonusQueue(page: number): Observable<Paged<BonusQueueItem>> {
    return this.walletService.read<QueuedBonus>('bonusQueue', page, { loadingBar: true }).pipe(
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

  listBonuses(page: number): Observable<Paged<GrantedBonusItem>> {
    return this.walletService.read<GrantedBonus>('listBonuses', page, { loadingBar: true }).pipe(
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
    return this.walletService.send('reorderBonusQueueItem', { item, dir }, { loadingBar: false });
  }
  cancelUserBonusQueueItem(item: number): Command {
    return this.walletService.send('cancelBonusQueue', { item }, { loadingBar: false });
  }
}

const mapRows = <From, To>(convert: (row: From) => To) =>
  map((page: Paged<From>): Paged<To> => ({ ...page, results: page.results.map(convert) }));

/**
 * Parses the wallet service's UTC times, such as "2027-03-15 14:05". Returns null for a missing or invalid time, so
 * that the bonus is still listed.
 */
const universalTime = (text: string | null | undefined): Date | null => {
  if (!text) return null;
  const time = new Date(/^\d{4}-\d\d-\d\d \d\d:\d\d(:\d\d)?$/.test(text) ? `${text.replace(' ', 'T')}Z` : text);
  return Number.isNaN(time.getTime()) ? null : time;
};
