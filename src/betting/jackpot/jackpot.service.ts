import { Service, type Signal, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { BehaviorSubject, Subject, Subscription, switchMap } from 'rxjs';
import { BaseApiService } from '../../core/sportsbook/base-api.service';
import { SettingsService } from '../../core/sportsbook/settings.service';
import { AuthorizationService } from '../../session/authorization.service';
import { JackpotSource } from './jackpot-source.service';
import type { Jackpot, JackpotPlacedBet, JackpotSelection } from './jackpot.model';

/** The jackpot game: its records, the picks on the screen, and the placing of a bet. */
@Service()
export class JackpotService extends BaseApiService {
  private readonly settingsService = inject(SettingsService);
  private readonly authorizationService = inject(AuthorizationService);
  private readonly source = inject(JackpotSource);

  /** The picks, set by the game screen: market by market, in the jackpot's order. */
  selectedSelections: JackpotSelection[] = [];
  jackpotId?: number;
  /** Every match has a pick. */
  readonly enablePlaceBet = signal(false);

  /** Emits true after each placed bet, which clears the picks. A signal wouldn't report the same value again. */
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

  /** The player's currency, or the default one while nobody is logged in. */
  async getCurrency(): Promise<string> {
    return this.authorizationService.currency.value ?? (await this.readDefaultCurrency());
  }

  placeBet(totalStake: number): void {
    // The second half of a double tap is no second bet.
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

  /** After a refused bet the picks stay. What a refusal will contain isn't known, as no server offers the game yet. */
  handlePlaceBetError({ error }: { error?: unknown }): unknown {
    return error;
  }

  /** All jackpots of a list ask for the currency at once: the settings are read only once for them. */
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

/** The currency to show beside amounts. It follows the player's login, and is empty until a currency is known. */
export function shownCurrency(): Signal<string> {
  const jackpotService = inject(JackpotService);
  const asked = inject(AuthorizationService).currency.pipe(
    switchMap(() => jackpotService.getCurrency().catch(() => '')),
  );
  return toSignal(asked, { initialValue: '' });
}
