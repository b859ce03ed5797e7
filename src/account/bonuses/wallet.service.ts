import { Service, inject } from '@angular/core';
import type { Observable } from 'rxjs';
import type { Command } from '../../core/requests/command';
import { HttpUserManagerService } from '../../core/requests/http-user-manager.service';
import { environment } from '../../environments/environment';
import type { FreeSpins, GrantedBonus, QueuedBonus } from '../../records/bonuses.model';
import type { Paged } from '../../records/paged.model';
import { readAllPages } from '../pages/player-pages';

const { walletApi } = environment.gatewaysUrl;

const walletApiUrls = {
  qvSpinsQueue: `${walletApi}freespins/user-list/`,
  bonusQueue: `${walletApi}api/user/get-user-bonus-queue/`,
  listBonuses: `${walletApi}api/user/list_bonuses/`,
  reorderBonusQueueItem: `${walletApi}api/user/reorder-user-bonus-queue-item/`,
  cancelBonusQueue: `${walletApi}api/user/cancel-user-bonus-queue-item/`,
  cancelBonus: `${walletApi}api/user/cancel-bonus/`,
};

/** TOP moves a bonus towards the front of the queue, DOWN towards the end. */
export const ReorderDirection = { TOP: -1, DOWN: 1 } as const;
export type ReorderDirection = (typeof ReorderDirection)[keyof typeof ReorderDirection];

/** Reads and changes the player's bonuses through the wallet service. */
@Service()
export class WalletService {
  private readonly http = inject(HttpUserManagerService);

  getFreespinsQueue(page = 1): Observable<Paged<FreeSpins>> {
    return this.read('qvSpinsQueue', page);
  }
  getUserBonusQueue(page = 1): Observable<Paged<QueuedBonus>> {
    return this.read('bonusQueue', page);
  }
  getMyBonuses(page = 1): Observable<Paged<GrantedBonus>> {
    return this.read('listBonuses', page);
  }

  reorderUserBonusQueueItem(dir: ReorderDirection, item: number): Command {
    return this.send('reorderBonusQueueItem', { dir, item });
  }
  cancelBonusQueue(item: number): Command {
    return this.send('cancelBonusQueue', { item });
  }
  cancelBonus(item: number): Command {
    return this.send('cancelBonus', { item });
  }

  read<T>(list: keyof typeof walletApiUrls, page: number, options?: { loadingBar: boolean }): Observable<Paged<T>> {
    return this.http.get(walletApiUrls[list], { ...options, params: { page } });
  }
  readWhole<T>(list: keyof typeof walletApiUrls): Observable<T[]> {
    return readAllPages((page) => this.read<T>(list, page));
  }
  send(change: keyof typeof walletApiUrls, body: object, options?: { loadingBar: boolean }): Command {
    return this.http.post(walletApiUrls[change], this.http.createUrlEncoding(body), options);
  }
}
