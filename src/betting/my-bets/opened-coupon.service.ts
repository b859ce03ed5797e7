import { DestroyRef, Service, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed, toObservable } from '@angular/core/rxjs-interop';
import { EMPTY, Subject, catchError, filter, firstValueFrom, map, merge, of, skip, switchMap } from 'rxjs';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';
import { WebsocketService } from '../../core/live/websocket.service';
import { CONNECTION_PROBLEM, type Loaded, valueOf } from '../../core/requests/loaded';
import { type CashoutType, UserType } from '../../records/account.enums';
import type { MyBet } from '../../records/my-bet.model';
import { AuthorizationService } from '../../session/authorization.service';
import { NavigationService } from '../../session/navigation/navigation.service';
import { PlayerSession } from '../../session/player-session';
import { hasSelections, isCoupon, isOpen } from './coupon';
import { type EarlyCashoutRefusal, MyBetsService } from './my-bets.service';

/** The coupon of one page, which provides an instance of its own: what others read or open doesn't touch it. */
@Service({ autoProvided: false })
export class OpenedCoupon {
  private readonly client = inject(MyBetsService);
  private readonly navigation = inject(NavigationService);
  private readonly reads = new Subject<'loud' | 'quiet' | 'none'>();
  private readonly held = signal<Loaded<MyBet>>({ state: 'loading' });
  private uuid = '';

  readonly state = this.held.asReadonly();
  readonly coupon = computed(() => valueOf(this.held()));
  /**
   * Money is being asked for, or the dialog about it is open: no second request may start, and no fresh record may
   * change what the user is looking at.
   */
  readonly isBusy = signal(false);
  /** How the coupon was paid out on this page, and the record that came with it. */
  readonly payout = signal<{ type: CashoutType; coupon: MyBet } | undefined>(undefined);
  /** The early cash-out on this page. */
  readonly cashedOut = signal<MyBet | undefined>(undefined);
  /** Why it failed. The offer itself may be gone by then. */
  readonly cashoutError = signal<EarlyCashoutRefusal | undefined>(undefined);

  constructor() {
    this.reads
      .pipe(
        switchMap((kind) => (kind === 'none' ? EMPTY : this.read(kind === 'quiet'))),
        takeUntilDestroyed(),
      )
      .subscribe((state) => this.take(state));
    inject(WebsocketService)
      .myBet$.pipe(takeUntilDestroyed())
      .subscribe(({ betslipId, value, active }) => {
        const coupon = this.coupon();
        // A late offer says nothing about a coupon that has ended.
        if (coupon?.id === betslipId && isOpen(coupon)) this.take(ready({ ...coupon, earlyAmount: value, active }));
      });
    this.followPlayer();
    inject(DestroyRef).onDestroy(() => (this.uuid = ''));
  }

  open(uuid: string): void {
    this.uuid = uuid;
    this.isBusy.set(false);
    this.payout.set(undefined);
    this.cashedOut.set(undefined);
    this.cashoutError.set(undefined);
    const { myBet } = this.client;
    this.held.set({ state: 'loading' });
    if (myBet()?.uuid !== uuid) myBet.set(undefined);
    this.reads.next('loud');
  }

  /** Shows a coupon that another page has just read, or reads it. */
  openHeld(uuid: string): void {
    const known = this.client.myBet();
    if (known?.uuid !== uuid) return this.open(uuid);
    this.uuid = uuid;
    this.take(ready(known));
  }

  again(): void {
    this.held.set({ state: 'loading' });
    this.reads.next('loud');
  }

  refresh(): void {
    if (!this.isBusy() && this.held().state !== 'loading') this.reads.next('quiet');
  }

  /** False when something else is under way. */
  begin(): boolean {
    if (this.isBusy()) return false;
    this.isBusy.set(true);
    // An answer from before the command would undo what it brings.
    this.reads.next('none');
    return true;
  }
  /** Takes the coupon that it was about: the page may show another one by now. */
  end({ id }: MyBet): void {
    if (id === this.coupon()?.id) this.isBusy.set(false);
  }

  /** What the server holds now; nothing when it can't be asked. The page stays as it is. */
  async ask({ uuid }: MyBet): Promise<MyBet | undefined> {
    const answer = await firstValueFrom(this.client.getDataByUuid(uuid)).catch(() => undefined);
    return isCoupon(answer) && hasSelections(answer) ? answer : undefined;
  }

  /** Takes a newer record of the coupon that is shown. */
  replace(coupon: MyBet): void {
    if (this.uuid && coupon.id === this.coupon()?.id) this.take(ready(coupon));
  }

  /** The coupon has been cashed out, and the player is to see for how much. */
  finishEarly(coupon: MyBet): void {
    if (coupon.id !== this.coupon()?.id) return;
    this.replace(coupon);
    this.cashedOut.set(coupon);
    this.end(coupon);
  }

  /** The coupon stays as it is. Whoever has left it meanwhile isn't told over another one. */
  refuseEarly({ id }: MyBet, refusal: EarlyCashoutRefusal): void {
    if (id === this.coupon()?.id) this.cashoutError.set(refusal);
  }

  finishPayout(type: CashoutType, coupon: MyBet): void {
    if (coupon.id === this.coupon()?.id) this.payout.set({ type, coupon });
  }

  private read(isQuiet: boolean) {
    return this.client.getDataByUuid(this.uuid).pipe(
      map((answer) => {
        if (!answer.id) return undefined;
        if (!isCoupon(answer) || !hasSelections(answer)) throw new Error('The sportsbook sent half a coupon');
        return ready(answer);
      }),
      catchError(() => (isQuiet ? EMPTY : of<Loaded<MyBet>>({ state: 'failed', reason: CONNECTION_PROBLEM }))),
      // A coupon that was there doesn't go: such an answer is a server's mistake.
      filter((state) => !!state || !isQuiet),
    );
  }

  private take(state: Loaded<MyBet> | undefined): void {
    if (!state) return void this.navigation.navigateTo404();
    this.held.set(state);
    if (state.state === 'ready') this.client.myBet.set(state.value);
  }

  /**
   * A guest who logs in keeps the coupon; one that a player has opened isn't for those who come after him. A shop
   * terminal's own login comes and goes without its customer, who is a guest.
   */
  private followPlayer(): void {
    const dialogs = inject(DialogOutletService);
    const authorization = inject(AuthorizationService);
    const { player, changed$ } = inject(PlayerSession);
    let name = player();
    let isTerminal = false;
    merge(authorization.isLoggedIn, authorization.lastLoginAt$)
      .pipe(takeUntilDestroyed())
      .subscribe(() => {
        if (authorization.userType) isTerminal = authorization.userType === UserType.terminal;
      });
    toObservable(player)
      .pipe(skip(1), takeUntilDestroyed())
      .subscribe((newName) => {
        name = newName;
        if (newName !== undefined) this.refresh();
      });
    changed$.pipe(takeUntilDestroyed()).subscribe(() => {
      if (name === undefined || isTerminal) return;
      this.held.set({ state: 'loading' });
      this.reads.next('none');
      void dialogs.changePage('/');
    });
  }
}

const ready = (value: MyBet): Loaded<MyBet> => ({ state: 'ready', value });
