import { Service, type Signal, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { BehaviorSubject, Subject, Subscription, switchMap } from 'rxjs';
import { BaseApiService } from '../../core/sportsbook/base-api.service';
import { SettingsService } from '../../core/sportsbook/settings.service';
import { AuthorizationService } from '../../session/authorization.service';
import { JackpotSource } from './jackpot-source.service';
import type { Jackpot, JackpotPlacedBet, JackpotSelection } from './jackpot.model';

@Service()
export class JackpotService extends BaseApiService {
  private readonly settingsService = inject(SettingsService);
  private readonly authorizationService = inject(AuthorizationService);
  private readonly source = inject(JackpotSource);

  /** The player's picks, match by match. */
  selectedSelections: JackpotSelection[] = [];
  jackpotId?: number;
  /** Whether the player has picked a result for every match. */
  readonly enablePlaceBet = signal(false);

  /**
   * Emits true after each placed bet, so that the picks are cleared. It isn't a signal, because a signal that is
   * already true wouldn't notify anybody the second time.
   */
  readonly clearSelections = new BehaviorSubject(false);
  readonly betPlacedSubject = new Subject<JackpotPlacedBet>();

  private placing = Subscription.EMPTY;
  private defaultCurrency?: Promise<string>;

  constructor() {
    super();
    this.url += `${this.jackpotUrl}jackpots/`;
  }

  getJackpots(): Promise<Jackpot[]> {
    return this.source.list();
  }

  getJackpotById(id: string | number): Promise<Jackpot> {
    return this.source.read(id);
  }

  /** The player's currency, or the default currency if nobody is logged in. */
  async getCurrency(): Promise<string> {
    return this.authorizationService.currency.value ?? (await this.readDefaultCurrency());
  }

  placeBet(totalStake: number): void {
    // A double tap must place only one bet.
    if (!this.placing.closed) return;
    const selectionIds = this.selectedSelections.map(({ id }) => id);
    this.placing = this.source.place({ jackpotId: this.jackpotId, selectionIds, totalStake }).subscribe({
      next: (bet) => this.handlePlaceBetSuccess(bet),
      error: (answer: { error?: unknown }) => this.handlePlaceBetError(answer),
    });
  }

  handlePlaceBetSuccess(bet: JackpotPlacedBet): void {
    this.betPlacedSubject.next(bet);
    this.clearSelections.next(true);
  }

  /**
   * Called when a bet is refused. The player's picks stay. The error is returned unchanged: there is no server for this
   * game yet, so the format of a refusal isn't known.
   */
  handlePlaceBetError({ error }: { error?: unknown }): unknown {
    return error;
  }

  /** All jackpots on the page need the currency at the same time, so the settings are loaded only once. */
  private readDefaultCurrency(): Promise<string> {
    return (this.defaultCurrency ??= this.settingsService.getSettings().then(
      ({ betslip }) => betslip.defaultCurrency,
      (error: unknown) => {
        this.defaultCurrency = undefined;
        throw error;
      },
    ));
  }
}

/** The currency for amounts on the screen. It changes when a player logs in or out, and is empty until it is known. */
export function shownCurrency(): Signal<string> {
  const jackpotService = inject(JackpotService);
  const asked = inject(AuthorizationService).currency.pipe(
    switchMap(() => jackpotService.getCurrency().catch(() => '')),
  );
  return toSignal(asked, { initialValue: '' });
}
