import { Service, computed, signal } from '@angular/core';
import { type Observable, Subject } from 'rxjs';
import { notBuilt } from '../../../core/not-built';
import type { Rate } from '../../../shared/models/market.model';
import type { MyBet, SystemData } from '../../../shared/models/my-bet.model';

/** Body of a refused placing; without a body there is neither title nor detail. */
export interface PlaceBetError {
  code?: number;
  title?: string;
  detail?: string;
  selections?: { id: number; isSuspended: boolean; rate: Rate }[];
}

/** What the result dialogs show. */
export type PlacingResult = { state: 'placed'; coupon: MyBet } | { state: 'rejected'; error: PlaceBetError };

/** Places the betslip: at most one request at a time, and every answer is kept until the player has seen it. */
@Service()
export class PlaceBetService {
  readonly canBePlaced = computed<boolean>(() => notBuilt());
  /** A placing is in flight. */
  readonly showProcessingModal = signal(false);
  /** The odds changed: "potwierdź" and "anuluj" take the place button's place. */
  readonly showConfirmOrCancelButtons = signal(false);
  /** The last answer that no dialog has dismissed yet; it outlives a closed panel. */
  readonly result = signal<PlacingResult | undefined>(undefined);
  readonly betPlacedSubject = new Subject<MyBet>();
  readonly betRejectedSubject = new Subject<PlaceBetError>();

  placeBet(): void {
    notBuilt();
  }
  /** "potwierdź": places again with the new odds. */
  confirmNewRates(): void {
    notBuilt();
  }
  /** "anuluj" */
  hideCancelOrConfirmButtons(): void {
    notBuilt();
  }
  /** A cashier's press: asks whether the stake was received, places on "otrzymano", then runs `afterwards`. */
  placeBetWhenPaid(afterwards: () => void): void {
    notBuilt(afterwards);
  }
  /** Requests to show the cashier's confirmation. */
  betPlaceShowConfirm(): Observable<boolean> {
    return notBuilt();
  }
  /** The cashier's answer; only the first one after a request counts. */
  setBetPlaceConfirm(received: boolean): void {
    notBuilt(received);
  }
  /** "zamknij" of the success dialog: empties the betslip when the coupon came from it. */
  closeResult(): void {
    notBuilt();
  }
  /** "zachowaj selekcje", and the error dialog's way to close: the bets stay. */
  closeResultAndKeepBets(): void {
    notBuilt();
  }
  /** Empties the betslip and all its stakes. */
  clearBetslipData(): void {
    notBuilt();
  }
  /** For coupons placed elsewhere, such as the quick combination. */
  showSuccess(coupon: MyBet, source: NonNullable<MyBet['source']>): void {
    notBuilt(coupon, source);
  }
  showServerError(error: PlaceBetError): void {
    notBuilt(error);
  }
  /** Address of a placing. */
  getUrl(): string {
    return notBuilt();
  }
  /** System part of a placed coupon: distinct items, and "2/3, 3/3" (or a list of all labels). */
  prepareSystemData(coupon: MyBet, asList = false): SystemData {
    return notBuilt(coupon, asList);
  }
}
