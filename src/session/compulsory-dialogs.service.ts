import { Injector, Service, afterNextRender, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router, UrlSerializer } from '@angular/router';
import {
  BehaviorSubject,
  type MonoTypeOperatorFunction,
  type Subscription,
  defer,
  filter,
  firstValueFrom,
  map,
  tap,
} from 'rxjs';
import { UserType } from '../records/account.enums';
import type { BalanceInfo, ConfirmLimit, RealityCheckData, UserInfo } from '../records/session.model';
import { BackbuttonService } from '../core/device/backbutton.service';
import { pageOf } from '../core/dialogs/dialog-address';
import { DialogOutletService } from '../core/dialogs/dialog-outlet.service';
import { PlayerSession } from './player-session';

/**
 * What the user info asks for, by the path of the dialog in `accountDialogs`. An account below another one has its terms
 * accepted there.
 */
const askedByInfo = {
  'accept-new-terms': ({ user_type, accept_new_terms, parent_id }: UserInfo) =>
    user_type === UserType.player && !!accept_new_terms && !parent_id,
  'general-data-protection-regulation': ({ gdpr_agreements }: UserInfo) => gdpr_agreements === false,
  'responsible-gaming-set-limits': ({ has_limits }: UserInfo) => has_limits === false,
  'restart-password': ({ restore_password }: UserInfo) => !!restore_password,
  'parallel-limits-modal': ({ parallel_limits_popup }: UserInfo) => !!parallel_limits_popup,
} as const;
type AskedByInfo = keyof typeof askedByInfo;
const fromInfo = Object.keys(askedByInfo) as AskedByInfo[];

const PIN_SET_UP = 'login-mobile';
const REALITY_CHECK = 'reality-check';
/** The first that is due opens first. */
const inOrder = [...fromInfo, PIN_SET_UP, 'confirm-limits-modal', REALITY_CHECK] as const;
export type CompulsoryDialog = (typeof inOrder)[number];

/**
 * These can't be closed, as their frames know by `isClosable`: whatever takes them away, they come back until they are
 * answered.
 */
const unavoidable: readonly CompulsoryDialog[] = [
  'accept-new-terms',
  'general-data-protection-regulation',
  'parallel-limits-modal',
];
/** Somebody is paying, or reads what has become of his money. */
const undisturbed = ['cashvio', 'cashvio-payment', 'success', 'fail', 'abort', 'error'];
/** Here the player does what the dialog of the first limits asks for. */
const LIMITS_PAGE = '/pl/ustawienia/moje-limity';

/**
 * The one queue of what a player must see or answer: it alone decides which dialog is next. An open one is never
 * replaced. Closed without an answer, it comes back with the next server answer that asks for it, and the others go on.
 */
@Service()
export class CompulsoryDialogs {
  private readonly backbutton = inject(BackbuttonService);
  private readonly dialogs = inject(DialogOutletService);
  private readonly router = inject(Router);
  private readonly serializer = inject(UrlSerializer);
  private readonly session = inject(PlayerSession);
  private readonly injector = inject(Injector);

  /** Limit increases that wait for the player's word. */
  readonly confirmLimits = new BehaviorSubject<ConfirmLimit[] | undefined>(undefined);

  /** Whether the player reads what has become of his bet: a PIN can wait. `resume` tells of the end. */
  isResultOpen = (): boolean => false;

  private readonly due = new Set<CompulsoryDialog>();
  /** The server sends it once, so it stays until it is shown. */
  private realityCheck?: RealityCheckData;
  /** Until the user info has told of its own wishes, those of the balance wait. */
  private isPlayerKnown = false;
  /** The dialog of the queue that is open or about to open. */
  private open?: CompulsoryDialog;
  private isClosing = false;
  private wayBack?: Subscription;
  private holdsOnTerms = 0;

  /** Orders requests, answers and dialogs left behind, because they overtake each other. */
  private moment = 0;
  private readonly askedAt = new WeakMap<object, number>();
  private readonly leftAt = new Map<CompulsoryDialog, number>();
  private latestInfo = 0;
  private latestBalance = 0;

  constructor() {
    this.session.changed$.subscribe(() => this.forget());
    this.router.events
      .pipe(
        filter((event) => event instanceof NavigationEnd),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.follow());
  }

  /** For the reads of the user info and the balance: an answer says nothing of what happened after its question. */
  dated<T extends object>(): MonoTypeOperatorFunction<T> {
    return (request) =>
      defer(() => {
        const asked = ++this.moment;
        // A broken server may send anything.
        return request.pipe(tap((answer) => void (Object(answer) === answer && this.askedAt.set(answer, asked))));
      });
  }

  takeInfo(info: UserInfo): void {
    // All customers share its account, and none can answer for it.
    if (info.user_type === UserType.terminal) return;
    const asked = this.askedAt.get(info) ?? ++this.moment;
    this.isPlayerKnown = true;
    if (asked >= this.latestInfo) {
      this.latestInfo = asked;
      for (const dialog of fromInfo) this.mark(dialog, askedByInfo[dialog](info), asked);
    }
    this.openNext();
  }

  takeBalance(info: BalanceInfo): void {
    const asked = this.askedAt.get(info) ?? ++this.moment;
    if (info.reality_check) this.realityCheck = { ...info.reality_check };
    if (asked >= this.latestBalance) {
      this.latestBalance = asked;
      const hasLimits = !!info.confirm_limits?.length;
      if (hasLimits) this.confirmLimits.next(info.confirm_limits);
      this.mark('confirm-limits-modal', hasLimits, asked);
    }
    this.openNext();
  }

  /** Offers a PIN once nothing more important is due. */
  wantPinSetUp(isWanted: boolean): void {
    if (isWanted) this.due.add(PIN_SET_UP);
    else this.due.delete(PIN_SET_UP);
  }

  /** The record leaves with its first reader. */
  takeRealityCheck(): RealityCheckData | undefined {
    const data = this.realityCheck;
    this.realityCheck = undefined;
    return data;
  }

  isDue(dialog: CompulsoryDialog): boolean {
    return dialog === REALITY_CHECK ? !!this.realityCheck : this.due.has(dialog);
  }

  /** The server has taken the answer. Its dialog may go on to say so; the queue goes on when that is closed. */
  settle(dialog: CompulsoryDialog): void {
    this.due.delete(dialog);
    this.leftAt.set(dialog, ++this.moment);
    this.guardWayBack();
  }

  /** New terms rest while a player reads the documents or withdraws money. Each call is taken back by `resumeTerms`. */
  restTerms(): void {
    this.holdsOnTerms++;
  }
  resumeTerms(): void {
    this.holdsOnTerms = Math.max(0, this.holdsOnTerms - 1);
    this.openNext();
  }

  resume(): void {
    this.openNext();
  }

  /** Opens a page that new terms must not keep the player from, and lets them rest until it is left. */
  async passTerms(address: string): Promise<void> {
    this.restTerms();
    if (await this.router.navigateByUrl(address)) {
      const page = this.page;
      await firstValueFrom(
        this.router.events.pipe(
          filter((event) => event instanceof NavigationEnd),
          map(() => this.page),
          filter((now) => now !== page),
        ),
      );
    }
    this.resumeTerms();
  }

  private get page(): string {
    return pageOf(this.serializer, this.router.url);
  }

  private mark(dialog: CompulsoryDialog, isDue: boolean, asked: number): void {
    if ((this.leftAt.get(dialog) ?? 0) > asked) return;
    if (isDue) this.due.add(dialog);
    else this.due.delete(dialog);
  }

  private openNext(): void {
    this.guardWayBack();
    // Before the first page stands there is nothing to lay a dialog over.
    if (!this.isPlayerKnown || !this.router.navigated || this.isClosing) return;
    const current = this.dialogs.current;
    if (current && (current === this.open || undisturbed.includes(current))) return;
    const next = inOrder.find((dialog) => this.isDue(dialog) && !this.rests(dialog));
    if (!next) {
      // The login's own dialog waits for what comes next, and there a PIN is all that would.
      if (current === PIN_SET_UP && this.due.has(PIN_SET_UP)) void this.dialogs.close(current);
      return;
    }
    this.open = next;
    void this.dialogs.open(next, next === PIN_SET_UP ? { queryParams: { setUpPin: true } } : undefined);
  }

  /** While new terms rest, so does whatever comes after them in the user info. */
  private rests(dialog: CompulsoryDialog): boolean {
    if (dialog === 'responsible-gaming-set-limits' && this.page === LIMITS_PAGE) return true;
    if (dialog === PIN_SET_UP && this.isResultOpen()) return true;
    const isBehindTerms = dialog === PIN_SET_UP || dialog in askedByInfo;
    return isBehindTerms && this.holdsOnTerms > 0 && this.due.has('accept-new-terms');
  }

  /** Notices which dialog has come or gone, whoever did it. */
  private follow(): void {
    const current = this.dialogs.current;
    const left = this.open;
    // Guards and the betslip ask for the new terms by themselves.
    if (current === 'accept-new-terms') this.open = current;
    else if (current !== left) this.open = undefined;
    if (left && left !== this.open && !unavoidable.includes(left)) this.settle(left);
    this.guardWayBack();
    // A page that lets new terms rest says so only when it is drawn.
    afterNextRender(() => this.openNext(), { injector: this.injector });
  }

  /** Going back does nothing while a dialog is open that needs its answer. */
  private guardWayBack(): void {
    const mustStay = !!this.open && unavoidable.includes(this.open) && this.due.has(this.open);
    if (mustStay) this.wayBack ??= this.backbutton.subscribe(() => undefined);
    else {
      this.wayBack?.unsubscribe();
      this.wayBack = undefined;
    }
  }

  private forget(): void {
    // A PIN that was wished for during this very login is still to come.
    if (this.isPlayerKnown) this.due.delete(PIN_SET_UP);
    this.isPlayerKnown = false;
    for (const dialog of inOrder) if (dialog !== PIN_SET_UP) this.due.delete(dialog);
    this.realityCheck = undefined;
    this.confirmLimits.next(undefined);
    const open = this.open;
    this.open = undefined;
    this.guardWayBack();
    if (!open || this.dialogs.current !== open) return;
    // Only once it is gone may the same dialog open for the next player: it would keep what was typed.
    this.isClosing = true;
    void this.dialogs.close(open).finally(() => {
      this.isClosing = false;
      this.openNext();
    });
  }
}
