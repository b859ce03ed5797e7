import { HttpErrorResponse } from '@angular/common/http';
import { Service, inject } from '@angular/core';
import {
  type Observable,
  Subject,
  Subscription,
  catchError,
  filter,
  firstValueFrom,
  map,
  merge,
  of,
  switchMap,
  take,
  takeUntil,
} from 'rxjs';
import { environment } from '../../../../environments/environment';
import { LocalStorageNamespace, LocalStorageService } from '../../../../core/device/local-storage.service';
import { BaseApiService } from '../../../../core/sportsbook/base-api.service';
import type { SelectionsPlace } from '../../../../records/betslip-answers.model';
import { BetsReason, Type } from '../../../../records/betslip.enums';
import { PlayerSession } from '../../../../session/player-session';
import { BetsService } from '../bets/bets.service';
import { PlayerEntriesService } from '../bets/player-entries.service';
import { TypeStateService } from '../types/type-state.service';
import { ValidationService } from '../types/validation.service';
import { type BetslipDifferences, findDifferences } from './differences';
import { type BetslipRecord, readPayload } from './payload';

interface Loaded {
  record: BetslipRecord;
  /** Number of bets in the e-coupon, including those that are no longer offered. */
  numberOfBets: number;
}

/** "replaced" means that loading was cancelled, because another code was scanned or the player has left. */
type LoadingResult = 'loaded' | 'unknown' | 'unreachable' | 'replaced';

/** Loads an e-coupon into the betslip. */
@Service()
export class AnonymousBetService extends BaseApiService {
  private readonly bets = inject(BetsService);
  private readonly session = inject(PlayerSession);
  private readonly entries = inject(PlayerEntriesService);
  private readonly store = inject(LocalStorageService);
  private readonly typeStates = inject(TypeStateService);
  private readonly validation = inject(ValidationService);
  private request?: { code: string; answer: Promise<LoadingResult> };
  private readonly replaced = new Subject<void>();
  private comparison = Subscription.EMPTY;

  /**
   * Emits the differences between an e-coupon and the betslip that was loaded from it. Doesn't emit if there are none.
   */
  readonly dataReadySubject = new Subject<BetslipDifferences>();

  constructor() {
    super();
    this.validation.areGoneBetsShownElsewhere = () => !this.comparison.closed;
  }

  /** Replaces the betslip with the e-coupon that has this code. If loading fails, the betslip stays unchanged. */
  handleAnonymousBet(code: string): Promise<LoadingResult> {
    // The camera reports the same code many times, but only one request is sent.
    if (this.request?.code === code) return this.request.answer;
    this.replaced.next();
    const answer: Promise<LoadingResult> = firstValueFrom(
      this.load(code).pipe(
        map((loaded): LoadingResult => {
          this.take(loaded);
          return 'loaded';
        }),
        catchError((error: unknown) => of<LoadingResult>(isUnknown(error) ? 'unknown' : 'unreachable')),
        takeUntil(merge(this.replaced, this.session.left$)),
      ),
      { defaultValue: 'replaced' },
    );
    const request = { code, answer };
    this.request = request;
    void answer.then(() => {
      if (this.request === request) this.request = undefined;
    });
    return answer;
  }

  private load(code: string): Observable<Loaded> {
    const address = `${this.url}${this.betslipUrl}cache/${encodeURIComponent(code)}`;
    return this.http.get<{ payload: string }>(address, { headers: this.headers }).pipe(
      switchMap(({ payload }) => {
        const record = parseRecord(payload);
        return record ? of({ record, numberOfBets: record.bets?.length ?? 0 }) : this.findPlaces(readPayload(payload));
      }),
    );
  }

  /**
   * The compact text of an e-coupon (see `writePayload`) doesn't say which match and market each selection belongs to.
   * This method looks them up, and drops unknown selections.
   */
  private findPlaces(record: ReturnType<typeof readPayload>): Observable<Loaded> {
    const ids = record.bets.map(({ selection }) => selection.id).join(',');
    const address = `${environment.gatewaysUrl.oldSportsBookApi}_v2/odds-selections/?ids=${ids}`;
    return this.http.get<SelectionsPlace[]>(address, { headers: this.headers }).pipe(
      map((places) => {
        const bets = record.bets.flatMap((bet) => {
          const place = places.find(({ selections }) => selections.some(({ id }) => id === bet.selection.id));
          return place ? { ...bet, market: { matchId: place.event_id, id: place.market_id } } : [];
        });
        return { record: { ...record, bets }, numberOfBets: record.bets.length };
      }),
    );
  }

  private take({ record: coupon, numberOfBets }: Loaded): void {
    const activeType = Object.values(Type).find((type) => type === coupon.activeType) ?? Type.Single;
    // Anybody can write an e-coupon, so only these fields are copied. Other fields could change the stakes later
    // without the player noticing.
    const record: BetslipRecord = {
      activeType,
      bets: coupon.bets?.slice(0, this.typeStates.getTypeState(activeType).maxNumberOfBets),
      'type-combi': coupon['type-combi'],
      'type-system': coupon['type-system'] && { systems: coupon['type-system'].systems },
    };
    this.comparison.unsubscribe();
    this.bets.clearBets();
    this.store.updateLocalStorage(LocalStorageNamespace.BETSLIP, record);
    // Makes sure that a system bet keeps the e-coupon's stakes. Otherwise, a total that the player typed earlier could
    // replace them.
    this.entries.setLastSystemChange('coupon');
    // Waits until the bets have been restored, which may take a while without a connection. Then the betslip is
    // compared with the e-coupon.
    this.comparison = this.bets.betsChanged
      .pipe(
        filter(({ reason }) => reason === BetsReason.LocalStorage),
        take(1),
        // The validation removes bets that are no longer offered, so it must end before the betslip is compared with
        // the e-coupon.
        switchMap(({ bets }) => (bets.length === 0 ? of(false) : this.validation.validate())),
      )
      .subscribe(() => {
        const differences = findDifferences(record, numberOfBets, this.bets.bets());
        if (differences) this.dataReadySubject.next(differences);
      });
    this.bets.refreshFromLocalStorage();
  }
}

const isUnknown = (error: unknown): boolean => error instanceof HttpErrorResponse && error.status === 404;

function parseRecord(payload: string): BetslipRecord | undefined {
  try {
    const parsed: unknown = JSON.parse(payload);
    return parsed && typeof parsed === 'object' ? (parsed as BetslipRecord) : undefined;
  } catch {
    return undefined;
  }
}
