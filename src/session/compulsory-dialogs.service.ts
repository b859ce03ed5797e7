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
 * The dialogs that the user info can ask for, by their paths in `accountDialogs`. An account that belongs to another
 * one (`parent_id`) isn't shown the new terms: the other account accepts them.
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
/** All compulsory dialogs by priority: the first one that is due opens. */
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
 * The queue of dialogs that a player must see or answer: it alone decides which one opens next. It never replaces an
 * open dialog, except the phone's login. A dialog that is closed without an answer comes back when a later server
 * answer asks for it; meanwhile the queue goes on with the others.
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

  /** Whether the player is reading the result of his bet: the offer to set up a PIN waits until `resume()`. */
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

  /** Counts requests, answers and closed dialogs to know their order, as answers may overtake each other. */
  private sequence = 0;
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
      // This queue's own dialog closes before its route is left, and `open` still names it until then. In that case
      // `follow()` opens the next dialog.
      if (!isOpen && !this.open) this.openNext();
    });
  }

  /**
   * Records when the user info or the balance was requested: an answer doesn't show what happened after its request.
   */
  dated<T extends object>(): MonoTypeOperatorFunction<T> {
    return (request) =>
      defer(() => {
        const asked = ++this.sequence;
        // A broken server may send something other than an object, which `askedAt` can't hold.
        return request.pipe(tap((answer) => void (Object(answer) === answer && this.askedAt.set(answer, asked))));
      });
  }

  takeInfo(info: UserInfo): void {
    // A terminal's own account gets no dialogs: all customers share it, and none can answer for the others.
    if (info.user_type === UserType.terminal) return;
    const asked = this.askedAt.get(info) ?? ++this.sequence;
    this.isPlayerKnown = true;
    if (asked >= this.latestInfo) {
      this.latestInfo = asked;
      for (const dialog of fromInfo) this.mark(dialog, askedByInfo[dialog](info), asked);
    }
    this.openNext();
  }

  takeBalance(info: BalanceInfo): void {
    const asked = this.askedAt.get(info) ?? ++this.sequence;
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

  /** Returns the reality check that is still to be shown, and removes it. */
  takeRealityCheck(): RealityCheckData | undefined {
    const data = this.realityCheck;
    this.realityCheck = undefined;
    return data;
  }

  isDue(dialog: CompulsoryDialog): boolean {
    return dialog === REALITY_CHECK ? !!this.realityCheck : this.due.has(dialog);
  }

  /**
   * Called when the server has accepted the player's answer. The dialog may stay open to say so: the next one opens
   * when it is closed.
   */
  settle(dialog: CompulsoryDialog): void {
    this.due.delete(dialog);
    this.leftAt.set(dialog, ++this.sequence);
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
    // No dialog opens before the first page is shown, nor during a navigation, which may open a dialog of its own.
    // `follow()` calls this method again when the navigation is over.
    if (!this.isPlayerKnown || !this.router.navigated || this.isClosing || this.router.currentNavigation()) return;
    const current = this.dialogs.current;
    // Only the phone's login is replaced by the next dialog. Any other open dialog stays until it is closed, also one
    // that a page shows without an address.
    if (current ? current === this.open || current !== PIN_SET_UP : this.isAnyFrameOpen()) return;
    const next = inOrder.find((dialog) => this.isDue(dialog) && !this.mustWait(dialog));
    if (!next) {
      // The phone's login is done, but the offer to set up a PIN, which comes next, has to wait: the login dialog is
      // closed meanwhile.
      if (current === PIN_SET_UP && this.due.has(PIN_SET_UP)) void this.dialogs.close(current);
      return;
    }
    this.open = next;
    void this.dialogs.open(next, next === PIN_SET_UP ? { queryParams: { setUpPin: true } } : undefined);
  }

  /**
   * Whether a dialog that is due must not open over the current page. While new terms are due, the pages of
   * `OPEN_WITHOUT_TERMS` show neither the terms nor the offer of a PIN nor anything else that the user info asks for.
   */
  private mustWait(dialog: CompulsoryDialog): boolean {
    if (dialog === 'responsible-gaming-set-limits' && LIMITS_PAGES.includes(this.page)) return true;
    if (dialog === PIN_SET_UP && this.isResultOpen()) return true;
    const isBehindTerms = dialog === PIN_SET_UP || dialog in askedByInfo;
    return isBehindTerms && this.due.has('accept-new-terms') && OPEN_WITHOUT_TERMS.test(this.page);
  }

  /** Finds out which dialog has opened or closed, whoever did it. */
  private follow(): void {
    const current = this.dialogs.current;
    const left = this.open;
    // Whether the queue's dialog was really shown. If another dialog opened in its place, the player hasn't closed the
    // queue's dialog, and it is still due.
    const wasShown = left === this.shown;
    this.shown = dialogOf(this.router.parseUrl(this.router.url));
    // Guards and the betslip also open the dialog with the new terms, so the open dialog may be one of the queue's
    // although the queue hasn't opened it. The PIN's dialog doesn't count, as the plain login has the same path.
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
   * Disables going back while a dialog is open that must be answered. The queue subscribes to the back button only
   * after that dialog has opened: the history subscribes when the dialog opens, and the latest subscriber gets the
   * press.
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
    // If a player was known, the offer of a PIN was his and is dropped. If nobody was known yet, the offer is for the
    // player who is logging in now, and stays.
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
    // The next player's dialogs wait until this one has closed: if the same dialog opened at once, it would still show
    // what the last player typed.
    this.isClosing = true;
    void this.dialogs.close(open).finally(() => {
      this.isClosing = false;
      this.openNext();
    });
  }
}
