import { Service, computed, effect, inject, signal } from '@angular/core';
import { LocalStorageNamespace, LocalStorageService } from '../../core/device/local-storage.service';
import { ServerClock } from '../../core/requests/server-clock.service';
import { ClientService } from '../../session/client.service';
import { PlayerSession } from '../../session/player-session';
import type { ClientRecord } from '../../records/system-settings.model';

/** A win multiplier: bonus money for one combination bet, whose winnings are multiplied. */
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

/** The player's win multiplier, and whether he wants to use it. */
@Service()
export class BonusService {
  private readonly client = inject(ClientService);
  private readonly clock = inject(ServerClock);
  private readonly store = inject(LocalStorageService);
  private readonly session = inject(PlayerSession);
  private readonly held = this.session.state<Bonus | null>(null);
  /**
   * The player who has chosen to use a bonus, or undefined. The choice doesn't apply to other players on this device.
   */
  private readonly chosen = signal<{ by: string | null } | undefined>(undefined);
  private readonly isRead = this.session.state(false);
  private lastRead = 0;

  /** The player's bonus, even if he hasn't chosen to use it. */
  readonly bonus = this.held.asReadonly();
  /** Whether the player has chosen to use a bonus. */
  readonly isActive = computed(() => {
    const chosen = this.chosen();
    return !!chosen && (chosen.by === null || chosen.by === this.session.playerHash());
  });
  /** The player's bonus if he has chosen to use it, or null. */
  readonly activeBonus = computed(() => (this.isActive() ? this.bonus() : null));

  constructor() {
    this.store.initialize(LocalStorageNamespace.BONUS);
    if (this.store.getValue(LocalStorageNamespace.BONUS, 'isActive') === 'true')
      this.chosen.set({ by: this.store.getValue<string>(LocalStorageNamespace.BONUS, 'player') });
    // Checks every second whether the bonus has expired. A single long timer could be late, because phones go to sleep.
    effect((onEnd) => {
      const end = this.bonus()?.expireDate.getTime();
      if (!end) return;
      const look = setInterval(() => end <= this.clock.now() && this.disableBonus(), 1_000);
      onEnd(() => clearInterval(look));
    });
  }

  /** Loads the player's bonus. If loading fails, nothing changes. */
  async getBonuses(force = false): Promise<void> {
    const read = ++this.lastRead;
    const client = await this.client.getClient(force).catch(() => undefined);
    // The response is outdated if the bonus was used or another request was sent in the meantime.
    if (!client || read !== this.lastRead) return;
    const { balance } = client;
    // `balance` may also contain other kinds of bonuses, which can't be staked.
    const isMultiplier = balance?.bonus_code && balance.bonus_win_multiplier > 1 && balance.bonus_money > 0;
    // A bonus that was granted after the login isn't used automatically. It would replace a stake that the player has
    // typed.
    if (isMultiplier && this.isRead() && !this.held()) this.chosen.set(undefined);
    this.isRead.set(true);
    this.held.set(isMultiplier ? new Bonus(balance) : null);
  }

  /**
   * Called when the bonus may have been used. The bonus is hidden until the sportsbook confirms that it still exists.
   */
  async reload(): Promise<void> {
    this.forgetBonus();
    await this.getBonuses(true);
    // If the bonus couldn't be loaded, the player stakes his own money. A bonus that is loaded later must not change
    // this.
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
   * Called when the bonus was used or has expired. The player's choice to use a bonus stays stored for the next start
   * of the app.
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
