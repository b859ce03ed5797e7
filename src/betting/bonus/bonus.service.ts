import { Service, computed, effect, inject, signal } from '@angular/core';
import { LocalStorageNamespace, LocalStorageService } from '../../core/device/local-storage.service';
import { ServerClock } from '../../core/requests/server-clock.service';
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
  private readonly clock = inject(ServerClock);
  private readonly store = inject(LocalStorageService);
  private readonly session = inject(PlayerSession);
  private readonly held = this.session.state<Bonus | null>(null);
  /**
   * The player who has chosen to use the bonus; undefined when nobody has. The choice doesn't hold for the next player
   * on the device.
   */
  private readonly chosen = signal<{ by: string | null } | undefined>(undefined);
  private readonly isRead = this.session.state(false);
  private lastRead = 0;

  /** The player's bonus, whether he has chosen to use it or not. */
  readonly bonus = this.held.asReadonly();
  /** The player chose to use the bonus. Only `toggle` stores that choice on the device. */
  readonly isActive = computed(() => {
    const chosen = this.chosen();
    return !!chosen && (chosen.by === null || chosen.by === this.session.playerHash());
  });
  /** The bonus in force: the player has one and chose to use it. Else null. */
  readonly activeBonus = computed(() => (this.isActive() ? this.bonus() : null));

  constructor() {
    this.store.initialize(LocalStorageNamespace.BONUS);
    if (this.store.getValue(LocalStorageNamespace.BONUS, 'isActive') === 'true')
      this.chosen.set({ by: this.store.getValue<string>(LocalStorageNamespace.BONUS, 'player') });
    // Checks every second whether the bonus has expired. One long timer would be late: phones sleep.
    effect((onEnd) => {
      const end = this.bonus()?.expireDate.getTime();
      if (!end) return;
      const look = setInterval(() => end <= this.clock.now() && this.disableBonus(), 1_000);
      onEnd(() => clearInterval(look));
    });
  }

  /** Reads the bonus from the player's client record; a failed read changes nothing. */
  async getBonuses(force = false): Promise<void> {
    const read = ++this.lastRead;
    const client = await this.client.getClient(force).catch(() => undefined);
    // A bonus that was used since the request was sent must not come back.
    if (!client || read !== this.lastRead) return;
    const { balance } = client;
    // The client record may name other bonuses, too, which have nothing to do with stakes.
    const isMultiplier = balance?.bonus_code && balance.bonus_win_multiplier > 1 && balance.bonus_money > 0;
    // A bonus granted since the login is only offered: it must not replace a stake that the player has typed.
    if (isMultiplier && this.isRead() && !this.held()) this.chosen.set(undefined);
    this.isRead.set(true);
    this.held.set(isMultiplier ? new Bonus(balance) : null);
  }

  /**
   * Called when the bonus may have been used: it isn't offered again until the sportsbook has confirmed that it still
   * exists.
   */
  async reload(): Promise<void> {
    this.forgetBonus();
    await this.getBonuses(true);
    // Without an answer the player goes on with money of his own, and a bonus that is read later must not take its
    // place.
    if (!this.isRead()) this.chosen.set(undefined);
  }

  toggle(): void {
    const isActive = !this.isActive();
    const by = this.session.playerHash() ?? null;
    this.chosen.set(isActive ? { by } : undefined);
    this.store.setValue(LocalStorageNamespace.BONUS, 'isActive', String(isActive));
    this.store.setValue(LocalStorageNamespace.BONUS, 'player', by);
  }

  /**
   * Ends the bonus once it is used up or has expired. The player's choice to use a bonus stays stored for the next
   * start of the app.
   */
  disableBonus(): void {
    this.forgetBonus();
    this.chosen.set(undefined);
  }

  private forgetBonus(): void {
    this.lastRead++;
    this.isRead.set(false);
    this.held.set(null);
  }
}
