import { Injector, Service, afterNextRender, inject } from '@angular/core';
import { takeUntilDestroyed, toObservable } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router, UrlSerializer } from '@angular/router';
import { BehaviorSubject, type MonoTypeOperatorFunction, type Subscription, defer, filter, tap } from 'rxjs';
import { UserType } from '../records/account.enums';
import type { BalanceInfo, ConfirmLimit, RealityCheckData, UserInfo } from '../records/session.model';
import { BackbuttonService } from '../core/device/backbutton.service';
import { dialogOf, pageOf } from '../core/dialogs/dialog-address';
import { DialogOutletService } from '../core/dialogs/dialog-outlet.service';
import { ModalService } from '../ui/dialogs/modal.service';
import { PlayerSession } from './player-session';

/**
 * Which dialogs the user info asks for, by their paths in `accountDialogs`. An account that belongs to another one
 * (`parent_id`) isn't asked for the terms: the other one accepts them.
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
const LIMIT_INCREASES = 'confirm-limits-modal';
const REALITY_CHECK = 'reality-check';
/** All compulsory dialogs by rank: of those that are due the first one opens. */
const inOrder = [...fromInfo, PIN_SET_UP, LIMIT_INCREASES, REALITY_CHECK] as const;
export type CompulsoryDialog = (typeof inOrder)[number];

/**
 * The player can't close these dialogs: their frames have `isClosable` off. If something else takes one away, it comes
 * back until it is answered.
 */
const unavoidable: readonly CompulsoryDialog[] = [
  'accept-new-terms',
  'general-data-protection-regulation',
  'parallel-limits-modal',
];
/** Pages on which a player can set limits himself: the dialog that asks for his first limits doesn't open there. */
const LIMITS_PAGES = ['/pl/ustawienia/moje-limity', '/pl/ustawienia/odpowiedzialna-gra', '/pl/platnosci/wplata'];
/** Pages for whoever declines the new terms: he may still read them, and take his money out. */
const OPEN_WITHOUT_TERMS =
  /^\/pl\/(platnosci\/(wypłata|oczekujace-wyplaty|historia)|ustawienia\/(profil|moje-dokumenty|moje-documenty-mobile)|regulamin|polityka-prywatnosci|zmiany-w-regulacjach)(\/|$)/;

/**
 * The one queue of what a player must see or answer: it alone decides which dialog is next. No open dialog is replaced,
 * but for the phone's login. A dialog that is closed without an answer comes back when a later server answer asks for
 * it; meanwhile the queue goes on with the others.
 */
@Service()
export class CompulsoryDialogs {
  private readonly backbutton = inject(BackbuttonService);
  private readonly dialogs = inject(DialogOutletService);
  private readonly router = inject(Router);
  private readonly serializer = inject(UrlSerializer);
  private readonly session = inject(PlayerSession);
  private readonly injector = inject(Injector);
  private readonly isAnyFrameOpen = inject(ModalService).isAnyOpen;

  /** Increases of the player's own limits (of deposits, stakes …) that he must still confirm. */
  readonly confirmLimits = new BehaviorSubject<ConfirmLimit[] | undefined>(undefined);

  /** Whether the player is reading what has become of his bet: the offer of a PIN waits until `resume()`. */
  isResultOpen = (): boolean => false;

  private readonly due = new Set<CompulsoryDialog>();
  /** The server sends a reality check only once, so it is kept until it is shown. */
  private realityCheck?: RealityCheckData;
  /** Whether the user info has come: until then the dialogs that the balance asks for wait. */
  private isPlayerKnown = false;
  /** The compulsory dialog that is open or about to open. */
  private open?: CompulsoryDialog;
  /** The dialog that the page's address names, whoever has opened it. */
  private shown?: string;
  private isClosing = false;
  private wayBack?: Subscription;

  /** Numbers requests, answers and closed dialogs in their order, because answers overtake each other. */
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
    toObservable(this.isAnyFrameOpen).subscribe((isOpen) => {
      // A dialog of this queue closes before its route is gone, and `open` names it until then. In that case `follow()`
      // opens the next dialog.
      if (!isOpen && !this.open) this.openNext();
    });
  }

  /** Notes when the user info or the balance was asked for: an answer says nothing of what happened afterwards. */
  dated<T extends object>(): MonoTypeOperatorFunction<T> {
    return (request) =>
      defer(() => {
        const asked = ++this.moment;
        // A broken server may send something that is no object: `askedAt` can't hold that.
        return request.pipe(tap((answer) => void (Object(answer) === answer && this.askedAt.set(answer, asked))));
      });
  }

  takeInfo(info: UserInfo): void {
    // A terminal's own account gets no dialogs: all customers share it, and none can answer for the others.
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
      else this.leftAt.delete(LIMIT_INCREASES);
      this.mark(LIMIT_INCREASES, hasLimits, asked);
    }
    this.openNext();
  }

  /** Offers a PIN once nothing more important is due. */
  wantPinSetUp(isWanted: boolean): void {
    if (isWanted) this.due.add(PIN_SET_UP);
    else this.due.delete(PIN_SET_UP);
  }

  /** Gives the reality check that waits to be shown, and forgets it. */
  takeRealityCheck(): RealityCheckData | undefined {
    const data = this.realityCheck;
    this.realityCheck = undefined;
    return data;
  }

  isDue(dialog: CompulsoryDialog): boolean {
    return dialog === REALITY_CHECK ? !!this.realityCheck : this.due.has(dialog);
  }

  /**
   * Called when the server has taken the player's answer. The dialog may stay open to say so: the next one opens when
   * it is closed.
   */
  settle(dialog: CompulsoryDialog): void {
    this.due.delete(dialog);
    this.leftAt.set(dialog, ++this.moment);
    this.guardWayBack();
  }

  resume(): void {
    this.openNext();
  }

  private get page(): string {
    return decodeURI(pageOf(this.serializer, this.router.url));
  }

  private mark(dialog: CompulsoryDialog, isDue: boolean, asked: number): void {
    if ((this.leftAt.get(dialog) ?? 0) > asked) return;
    if (isDue) this.due.add(dialog);
    else this.due.delete(dialog);
  }

  private openNext(): void {
    this.guardWayBack();
    // No dialog opens before the first page stands, nor while a page is on its way, which may bring a dialog of its
    // own. `follow()` calls this again when that page is there.
    if (!this.isPlayerKnown || !this.router.navigated || this.isClosing || this.router.currentNavigation()) return;
    const current = this.dialogs.current;
    // Only the phone's login gives way to the next dialog. Any other open dialog is let finish, also one that a page
    // shows without an address.
    if (current ? current === this.open || current !== PIN_SET_UP : this.isAnyFrameOpen()) return;
    const next = inOrder.find((dialog) => this.isDue(dialog) && !this.rests(dialog));
    if (!next) {
      // The phone's login is done, but the offer of a PIN that follows has to wait: the login closes meanwhile.
      if (current === PIN_SET_UP && this.due.has(PIN_SET_UP)) void this.dialogs.close(current);
      return;
    }
    this.open = next;
    void this.dialogs.open(next, next === PIN_SET_UP ? { queryParams: { setUpPin: true } } : undefined);
  }

  /**
   * Whether a dialog that is due must not open over the present page. While new terms are due, the pages of
   * `OPEN_WITHOUT_TERMS` show neither the terms nor the offer of a PIN nor anything else that the user info asks for.
   */
  private rests(dialog: CompulsoryDialog): boolean {
    if (dialog === 'responsible-gaming-set-limits' && LIMITS_PAGES.includes(this.page)) return true;
    if (dialog === PIN_SET_UP && this.isResultOpen()) return true;
    const isBehindTerms = dialog === PIN_SET_UP || dialog in askedByInfo;
    return isBehindTerms && this.due.has('accept-new-terms') && OPEN_WITHOUT_TERMS.test(this.page);
  }

  /** Notices which dialog has come or gone, whoever did it. */
  private follow(): void {
    const current = this.dialogs.current;
    const left = this.open;
    // Whether the queue's dialog has really been open. If another dialog has opened in its place, the player hasn't
    // closed the queue's dialog, and it is still to come.
    const wasShown = left === this.shown;
    this.shown = dialogOf(this.router.parseUrl(this.router.url));
    // Guards and the betslip open the dialog with the new terms, too, so a dialog of the queue may be open without the
    // queue's doing. The PIN's dialog doesn't count, as the plain login has the same path.
    const own = inOrder.find((dialog) => dialog === current && dialog !== PIN_SET_UP);
    if (own) this.open = own;
    else if (current !== left) this.open = undefined;
    if (left && wasShown && left !== this.open && !unavoidable.includes(left)) {
      // With each balance, every few seconds, the wallet asks again whether the player confirms his limit increases.
      // Once he has closed that dialog without an answer, it stays away until the wallet has stopped asking.
      const isUnanswered = left === LIMIT_INCREASES && (this.due.has(left) || this.leftAt.get(left) === Infinity);
      this.settle(left);
      if (isUnanswered) this.leftAt.set(left, Infinity);
    }
    this.guardWayBack();
    // The next dialog waits for the router to finish this navigation.
    afterNextRender(() => this.openNext(), { injector: this.injector });
  }

  /**
   * Going back does nothing while a dialog is open that needs its answer. The back button is taken only once that dialog
   * stands: the history takes it when the dialog opens, and the latest listener gets the press.
   */
  private guardWayBack(): void {
    const { open } = this;
    const mustStay = !!open && open === this.shown && unavoidable.includes(open) && this.due.has(open);
    if (mustStay) this.wayBack ??= this.backbutton.subscribe(() => undefined);
    else {
      this.wayBack?.unsubscribe();
      this.wayBack = undefined;
    }
  }

  private forget(): void {
    // A known player's request for a PIN goes with him. If nobody was known yet, the request came with the login of the
    // player who arrives now: he is still to be offered a PIN.
    if (this.isPlayerKnown) this.due.delete(PIN_SET_UP);
    this.isPlayerKnown = false;
    for (const dialog of inOrder) if (dialog !== PIN_SET_UP) this.due.delete(dialog);
    this.leftAt.delete(LIMIT_INCREASES);
    this.realityCheck = undefined;
    this.confirmLimits.next(undefined);
    const open = this.open;
    this.open = undefined;
    this.guardWayBack();
    if (!open || this.dialogs.current !== open) return;
    // The next player's dialogs wait until this one has closed: if the same dialog opened at once, it would keep what
    // was typed.
    this.isClosing = true;
    void this.dialogs.close(open).finally(() => {
      this.isClosing = false;
      this.openNext();
    });
  }
}
