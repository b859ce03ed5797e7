import { Service, inject } from '@angular/core';
import { LocalStorageNamespace, LocalStorageService } from '../../core/device/local-storage.service';
import { hashOf } from '../../session/shared-login.service';

const { OPENED_COUPONS } = LocalStorageNamespace;
const MOST_KEPT = 100;

/**
 * Remembers which player opened which coupon on this device, so that the next player can't open it from the browser's
 * history. Only hashes are stored.
 */
@Service()
export class OpenedCoupons {
  private readonly store = inject(LocalStorageService);

  constructor() {
    this.store.initialize(OPENED_COUPONS);
  }

  /** Hash of the login of the player who last opened this coupon. */
  playerOf(uuid: string): string | undefined {
    const hash = hashOf(uuid);
    return this.all.find(([coupon]) => coupon === hash)?.[1];
  }

  remember(uuid: string, player: string): void {
    if (this.playerOf(uuid) === player) return;
    const hash = hashOf(uuid);
    const others = this.all.filter(([coupon]) => coupon !== hash);
    this.store.setValue(OPENED_COUPONS, 'marks', [...others, [hash, player]].slice(-MOST_KEPT));
  }

  private get all(): readonly (readonly [coupon: string, player: string])[] {
    return this.store.getValue<[string, string][]>(OPENED_COUPONS, 'marks') ?? [];
  }
}
