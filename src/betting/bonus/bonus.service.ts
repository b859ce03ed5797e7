import { Service, computed, inject, signal } from '@angular/core';
import { LocalStorageNamespace, LocalStorageService } from '../../core/device/local-storage.service';
import { ClientService } from '../../session/client.service';
import { PlayerSession } from '../../session/player-session';
import type { ClientRecord } from '../../records/system-settings.model';

/** Bonus money that may be staked on one combination, whose winnings are multiplied. */
export class Bonus {
  readonly bonusWinMultiplier: number;
  readonly currencyCode: string;
  readonly realMoney: number;
  readonly bonusMoney: number;
  readonly bonusCode?: string;
  readonly bonusExpire: string;
  readonly expireDate: Date;

  constructor(balance: ClientRecord['balance']) {
    this.bonusWinMultiplier = balance.bonus_win_multiplier;
    this.currencyCode = balance.currency_code;
    this.realMoney = balance.real_money;
    this.bonusMoney = balance.bonus_money;
    this.bonusCode = balance.bonus_code;
    this.bonusExpire = balance.bonus_expire;
    this.expireDate = new Date(balance.bonus_expire);
  }
}

/** The player's win-multiplier bonus and the choice to use it. */
@Service()
export class BonusService {
  private readonly client = inject(ClientService);
  private readonly store = inject(LocalStorageService);
  private readonly held = inject(PlayerSession).state<Bonus | null>(null);
  private readonly chosen = signal(false);
  private lastRead = 0;

  /** The player's bonus, used or not. */
  readonly bonus = this.held.asReadonly();
  /** The player chose to use the bonus. Written by `toggle` alone. */
  readonly isActive = this.chosen.asReadonly();
  /** The bonus in force, or null. */
  readonly activeBonus = computed(() => (this.isActive() ? this.bonus() : null));

  constructor() {
    this.store.initialize(LocalStorageNamespace.BONUS);
    this.chosen.set(this.store.getValue(LocalStorageNamespace.BONUS, 'isActive') === 'true');
  }

  /** Reads the client record; a failed read changes nothing. */
  async getBonuses(force = false): Promise<void> {
    const read = ++this.lastRead;
    const client = await this.client.getClient(force).catch(() => undefined);
    // A bonus that was used since the question was asked must not come back.
    if (client && read === this.lastRead) this.held.set(client.balance?.bonus_code ? new Bonus(client.balance) : null);
  }

  /** For when the bonus may have been used: it isn't on offer until the sportsbook has said so. */
  readAnew(): Promise<void> {
    this.forgetBonus();
    return this.getBonuses(true);
  }

  toggle(): void {
    this.chosen.update((isActive) => !isActive);
    this.store.setValue(LocalStorageNamespace.BONUS, 'isActive', String(this.isActive()));
  }

  /** For the rest of the run: the stored choice stays. */
  disableBonus(): void {
    this.forgetBonus();
    this.chosen.set(false);
  }

  bonusExpired(): void {
    this.disableBonus();
  }

  private forgetBonus(): void {
    this.lastRead++;
    this.held.set(null);
  }
}
