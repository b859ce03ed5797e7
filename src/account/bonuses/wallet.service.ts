import { Service, inject } from '@angular/core';
import type { Observable } from 'rxjs';
import type { Command } from '../../core/requests/command';
import { HttpUserManagerService } from '../../core/requests/http-user-manager.service';
import { environment } from '../../environments/environment';
import type { FreeSpins, GrantedBonus, QueuedBonus } from '../../records/bonuses.model';
import type { Paged } from '../../records/paged.model';

const { walletApi } = environment.gatewaysUrl;

/** Places that a queued bonus can be moved by: towards the head or the end of the queue. */
export type QueueDirection = -1 | 1;

/** The wallet's lists of a player's bonuses, as they come, and what can be done with them. */
@Service({ autoProvided: false })
export class WalletService {
  private readonly http = inject(HttpUserManagerService);

  private readonly walletApiUrls = {
    qvSpinsQueue: `${walletApi}freespins/user-list/`,
    bonusQueue: `${walletApi}api/user/get-user-bonus-queue/`,
    listBonuses: `${walletApi}api/user/list_bonuses/`,
    reorderBonusQueueItem: `${walletApi}api/user/reorder-user-bonus-queue-item/`,
    cancelBonusQueue: `${walletApi}api/user/cancel-user-bonus-queue-item/`,
    cancelBonus: `${walletApi}api/user/cancel-bonus/`,
  };

  getFreespinsQueue(page = 1): Observable<Paged<FreeSpins>> {
    return this.http.get(this.walletApiUrls.qvSpinsQueue, { params: { page } });
  }
  getUserBonusQueue(page = 1): Observable<Paged<QueuedBonus>> {
    return this.http.get(this.walletApiUrls.bonusQueue, { params: { page } });
  }
  getMyBonuses(page = 1): Observable<Paged<GrantedBonus>> {
    return this.http.get(this.walletApiUrls.listBonuses, { params: { page } });
  }

  reorderUserBonusQueueItem(dir: QueueDirection, item: number): Command {
    return this.send(this.walletApiUrls.reorderBonusQueueItem, { dir, item });
  }
  cancelBonusQueue(item: number): Command {
    return this.send(this.walletApiUrls.cancelBonusQueue, { item });
  }
  cancelBonus(item: number): Command {
    return this.send(this.walletApiUrls.cancelBonus, { item });
  }

  private send(address: string, body: object): Command {
    return this.http.post(address, this.http.createUrlEncoding(body));
  }
}
