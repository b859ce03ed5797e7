import { Injector, Service, afterNextRender, inject } from '@angular/core';
import { takeUntilDestroyed, toObservable } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router, UrlSerializer } from '@angular/router';
import { BehaviorSubject, type MonoTypeOperatorFunction, type Subscription, defer, filter, tap } from 'rxjs';
import { UserType } from '../records/account.enums';
import type { BalanceInfo, ConfirmLimit, RealityCheckData, UserInfo } from '../records/session.model';
import { BackbuttonService } from '../core/device/backbutton.service';
import { dialogOf, pageOf } from '../core/dialogs/dialog-address';
import { DialogOutletService } from '../core/dialogs/dialog-outlet.service';
import { plainStorage } from '../core/device/plain-storage';
import { ModalService } from '../ui/dialogs/modal.service';
import { PlayerSession } from './player-session';
import { hashOf } from './shared-login.service';

/**
 * For each dialog, a function that decides from the server's user info whether the dialog must open. The keys are the
 * dialogs' paths in `accountDialogs`. An account with a `parent_id` is never asked to accept new terms, because its
 * parent account accepts them.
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

/** The phone app's dialog for logging in and for setting up a PIN. */
const LOGIN_AND_PIN = 'login-mobile';
const LIMIT_INCREASES = 'confirm-limits-modal';
const REALITY_CHECK = 'reality-check';
/** Name under which the browser stores a hash of the reality check that was shown last, for all tabs. */
const SHOWN_REALITY_CHECK = 'shown-reality-check';
/** All compulsory dialogs, the most important first. The first one that is due opens. */
const inOrder = [...fromInfo, LOGIN_AND_PIN, LIMIT_INCREASES, REALITY_CHECK] as const;
export type CompulsoryDialog = (typeof inOrder)[number];

/**
 * Dialogs that the player can't close: their components set `isClosable` to false. If a navigation removes one of them
 * before the player has answered, it opens again.
 */
const unavoidable: readonly CompulsoryDialog[] = [
  'accept-new-terms',
  'general-data-protection-regulation',
  'parallel-limits-modal',
];
/** Pages on which a player can set limits. The dialog that asks for his first limits doesn't open over them. */
const LIMITS_PAGES = ['/pl/ustawienia/moje-limity', '/pl/ustawienia/odpowiedzialna-gra', '/pl/platnosci/wplata'];
/** Pages that a player can use without accepting the new terms: he may still read them and withdraw his money. */
const OPEN_WITHOUT_TERMS =
  /^\/pl\/(platnosci\/(wypłata|oczekujace-wyplaty|historia)|ustawienia\/(profil|moje-dokumenty|moje-documenty-mobile)|regulamin|polityka-prywatnosci|zmiany-w-regulacjach)(\/|$)/;

/**
 * The queue of dialogs that a player must see or answer. If he closes one without answering, it opens again when a
 * later response from the server asks for it.
 */
@Service()
export class CompulsoryDialogs {
  private readonly backbutton = inject(BackbuttonService);
  private readonly dialogs = inject(DialogOutletService);
  private readonly router = inject(Router);
  private readonly serializer = inject(UrlSerializer);
  private readonly session = inject(PlayerSession);
  private readonly injector = inject(Injector);
  private readonly isAnyDialogOpen = inject(ModalService).isAnyOpen;

  /** Limits (for deposits, stakes …) that the player has raised and must still confirm. */
  readonly confirmLimits = new BehaviorSubject<ConfirmLimit[] | undefined>(undefined);

  /**
   * Whether a message is open that tells the player if his bet was accepted. `SeenResults` replaces this default
   * function. The dialog for setting up a PIN must not cover the message, so the dialog waits until `resume()` is
   * called.
   */
  isResultOpen = (): boolean => false;

  private readonly due = new Set<CompulsoryDialog>();
  /**
   * The latest reality check. The server repeats it with each balance until the login ends, because a response may get
   * lost. The player must see it only once.
   */
  private realityCheck?: RealityCheckData;
  /** Id of this login. Two logins may have the same figures in their reality checks. */
  private loginId?: string;
  /** Whether the user info has arrived. No compulsory dialog opens before that. */
  private isPlayerKnown = false;
  /** The compulsory dialog that is open or about to open. */
  private open?: CompulsoryDialog;
  /** The open dialog according to the page's address, whether compulsory or not. */
  private shown?: string;
  private isClosing = false;
  private backButtonBlock?: Subscription;

  /**
   * Counter that shows whether a request was sent before or after a dialog was closed. If the request was sent before,
   * its response must not open the dialog again.
   */
  private sequence = 0;
  private readonly askedAt = new WeakMap<object, number>();
  private readonly closedAt = new Map<CompulsoryDialog, number>();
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
    toObservable(this.isAnyDialogOpen).subscribe((isOpen) => {
      // Opens the next compulsory dialog after an ordinary dialog has closed. If `open` is set, a compulsory dialog is
      // opening or closing, and `follow()` opens the next dialog afterwards.
      if (!isOpen && !this.open) this.openNext();
    });
  }

  /**
   * Remembers when the user info or the balance was requested from the server. If the player answers a dialog after the
   * request, the server's response is outdated and doesn't reopen the dialog.
   */
  withRequestOrder<T extends object>(): MonoTypeOperatorFunction<T> {
    return (request) =>
      defer(() => {
        const asked = ++this.sequence;
        // Only objects can be keys of the `askedAt` map, and a broken server may send something else.
        return request.pipe(tap((answer) => void (Object(answer) === answer && this.askedAt.set(answer, asked))));
      });
  }

  handleInfo(info: UserInfo): void {
    // A terminal's own account gets no compulsory dialogs: all customers share it, and none can answer for the others.
    if (info.user_type === UserType.terminal) return;
    const asked = this.askedAt.get(info) ?? ++this.sequence;
    this.isPlayerKnown = true;
    this.loginId = info.session;
    if (asked >= this.latestInfo) {
      this.latestInfo = asked;
      for (const dialog of fromInfo) this.mark(dialog, askedByInfo[dialog](info), asked);
    }
    this.openNext();
  }

  handleBalance(info: BalanceInfo): void {
    const asked = this.askedAt.get(info) ?? ++this.sequence;
    if (info.reality_check) this.realityCheck = { ...info.reality_check };
    if (asked >= this.latestBalance) {
      this.latestBalance = asked;
      const hasLimits = !!info.confirm_limits?.length;
      if (hasLimits) this.confirmLimits.next(info.confirm_limits);
      else this.closedAt.delete(LIMIT_INCREASES);
      this.mark(LIMIT_INCREASES, hasLimits, asked);
    }
    this.openNext();
  }

  /** Queues the dialog for setting up a PIN, or removes it from the queue. */
  wantPinSetUp(isWanted: boolean): void {
    if (isWanted) this.due.add(LOGIN_AND_PIN);
    else this.due.delete(LOGIN_AND_PIN);
  }

  /** Returns the latest reality check for its dialog, which doesn't open for this reality check again. */
  takeRealityCheck(): RealityCheckData | undefined {
    const data = this.realityCheck;
    if (data) plainStorage.write(SHOWN_REALITY_CHECK, this.hashOfRealityCheck());
    this.realityCheck = undefined;
    return data;
  }

  isDue(dialog: CompulsoryDialog): boolean {
    if (dialog !== REALITY_CHECK) return this.due.has(dialog);
    return !!this.realityCheck && plainStorage.read(SHOWN_REALITY_CHECK) !== this.hashOfRealityCheck();
  }

  /**
   * Called when the server has accepted the player's answer to `dialog`. The dialog may stay open to confirm this. The
   * next compulsory dialog opens only after this one has closed.
   */
  markAnswered(dialog: CompulsoryDialog): void {
    this.due.delete(dialog);
    this.closedAt.set(dialog, ++this.sequence);
    this.updateBackButtonBlock();
  }

  resume(): void {
    this.openNext();
  }

  private hashOfRealityCheck(): string {
    return hashOf(JSON.stringify([this.loginId, this.realityCheck]));
  }

  private get page(): string {
    return decodeURI(pageOf(this.serializer, this.router.url));
  }

  private mark(dialog: CompulsoryDialog, isDue: boolean, asked: number): void {
    if ((this.closedAt.get(dialog) ?? 0) > asked) return;
    if (isDue) this.due.add(dialog);
    else this.due.delete(dialog);
  }

  private openNext(): void {
    this.updateBackButtonBlock();
    // Dialogs wait until the first page is shown, and during each navigation. Afterwards, `follow()` calls this method
    // again.
    if (!this.isPlayerKnown || !this.router.navigated || this.isClosing || this.router.currentNavigation()) return;
    const current = this.dialogs.current;
    // Compulsory dialogs wait until the player has closed the open dialog. Only the phone app's login dialog is
    // replaced at once, because after the login it stays open just to offer the player a PIN.
    if (current ? current === this.open || current !== LOGIN_AND_PIN : this.isAnyDialogOpen()) return;
    // Forgets a reality check that was shown. After a newer one was shown in another tab, it would seem new again.
    if (!this.isDue(REALITY_CHECK)) this.realityCheck = undefined;
    const next = inOrder.find((dialog) => this.isDue(dialog) && !this.mustWait(dialog));
    if (!next) {
      // After a login, the phone app's login dialog stays open to offer a PIN. If that offer has to wait, the dialog
      // closes now and opens again later.
      if (current === LOGIN_AND_PIN && this.due.has(LOGIN_AND_PIN)) void this.dialogs.close(current);
      return;
    }
    this.open = next;
    void this.dialogs.open(next, next === LOGIN_AND_PIN ? { queryParams: { setUpPin: true } } : undefined);
  }

  private mustWait(dialog: CompulsoryDialog): boolean {
    if (dialog === 'responsible-gaming-set-limits' && LIMITS_PAGES.includes(this.page)) return true;
    if (dialog === LOGIN_AND_PIN && this.isResultOpen()) return true;
    const isBehindTerms = dialog === LOGIN_AND_PIN || dialog in askedByInfo;
    return isBehindTerms && this.due.has('accept-new-terms') && OPEN_WITHOUT_TERMS.test(this.page);
  }

  /** Updates `open` and `shown` after a navigation, and then opens the next dialog that is due. */
  private follow(): void {
    const current = this.dialogs.current;
    const left = this.open;
    // Whether the player has seen the compulsory dialog. A dialog that he hasn't seen stays in the queue.
    const wasShown = left === this.shown;
    this.shown = dialogOf(this.router.parseUrl(this.router.url));
    // The compulsory dialog that is open now, even if this service didn't open it. `LOGIN_AND_PIN` doesn't count,
    // because the same dialog is used for an ordinary login.
    const own = inOrder.find((dialog) => dialog === current && dialog !== LOGIN_AND_PIN);
    if (own) this.open = own;
    else if (current !== left) this.open = undefined;
    if (left && wasShown && left !== this.open && !unavoidable.includes(left)) {
      const isUnanswered = left === LIMIT_INCREASES && (this.due.has(left) || this.closedAt.get(left) === Infinity);
      this.markAnswered(left);
      // The player has closed the dialog about his raised limits without answering. The server repeats the question
      // every few seconds, and `Infinity` makes the app ignore the question.
      if (isUnanswered) this.closedAt.set(left, Infinity);
    }
    this.updateBackButtonBlock();
    // `openNext()` does nothing while the router is still finishing this navigation, so it is called after the
    // rendering.
    afterNextRender(() => this.openNext(), { injector: this.injector });
  }

  /**
   * Blocks the phone's back button while a dialog is open that the player must answer. The block must start after the
   * dialog has opened, because only the newest listener is notified when the button is pressed.
   */
  private updateBackButtonBlock(): void {
    const { open } = this;
    const mustStay = !!open && open === this.shown && unavoidable.includes(open) && this.due.has(open);
    if (mustStay) this.backButtonBlock ??= this.backbutton.subscribe(() => undefined);
    else {
      this.backButtonBlock?.unsubscribe();
      this.backButtonBlock = undefined;
    }
  }

  private forget(): void {
    // During a login, `isPlayerKnown` is false, so the dialog for setting up a PIN stays in the queue.
    if (this.isPlayerKnown) this.due.delete(LOGIN_AND_PIN);
    this.isPlayerKnown = false;
    for (const dialog of inOrder) if (dialog !== LOGIN_AND_PIN) this.due.delete(dialog);
    this.closedAt.delete(LIMIT_INCREASES);
    this.realityCheck = undefined;
    this.confirmLimits.next(undefined);
    const open = this.open;
    this.open = undefined;
    this.updateBackButtonBlock();
    if (!open || this.dialogs.current !== open) return;
    // The next player's dialogs wait until the open one has closed. If the same dialog opened again at once, it would
    // still show what the last player typed.
    this.isClosing = true;
    void this.dialogs.close(open).finally(() => {
      this.isClosing = false;
      this.openNext();
    });
  }
}
