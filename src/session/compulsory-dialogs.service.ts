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
 * Which dialogs the user info asks for, by their paths in `accountDialogs`. An account with a `parent_id` never gets
 * the new terms: its parent account accepts them.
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
/** All compulsory dialogs, the most important first. The first one that is due opens. */
const inOrder = [...fromInfo, PIN_SET_UP, LIMIT_INCREASES, REALITY_CHECK] as const;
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
   * Whether the result of the player's bet is on the screen. The offer to set up a PIN then waits until `resume()` is
   * called.
   */
  isResultOpen = (): boolean => false;

  private readonly due = new Set<CompulsoryDialog>();
  /** The reality check that hasn't been shown yet. The server sends each one a single time, so it must be kept. */
  private realityCheck?: RealityCheckData;
  /** Whether the user info has arrived. No compulsory dialog opens before that. */
  private isPlayerKnown = false;
  /** The compulsory dialog that is open or about to open. */
  private open?: CompulsoryDialog;
  /** The open dialog according to the page's address, whether compulsory or not. */
  private shown?: string;
  private isClosing = false;
  private backButtonBlock?: Subscription;

  /**
   * Sequence number of the latest request or closed dialog. The numbers show which of them came first, because
   * responses may arrive in a different order than their requests were sent.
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
      // If the closed dialog was compulsory, `open` is still set. In that case `follow()` opens the next dialog when
      // the navigation has ended.
      if (!isOpen && !this.open) this.openNext();
    });
  }

  /**
   * Remembers when the user info or the balance was requested. If the player answers a dialog after that, the response
   * is out of date and must not reopen the dialog.
   */
  withRequestOrder<T extends object>(): MonoTypeOperatorFunction<T> {
    return (request) =>
      defer(() => {
        const asked = ++this.sequence;
        // Only objects can be keys of the `askedAt` map, and a broken server may send something else.
        return request.pipe(tap((answer) => void (Object(answer) === answer && this.askedAt.set(answer, asked))));
      });
  }

  takeInfo(info: UserInfo): void {
    // A terminal's own account gets no compulsory dialogs: all customers share it, and none can answer for the others.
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
      else this.closedAt.delete(LIMIT_INCREASES);
      this.mark(LIMIT_INCREASES, hasLimits, asked);
    }
    this.openNext();
  }

  /** Queues the dialog for setting up a PIN, or removes it from the queue. */
  wantPinSetUp(isWanted: boolean): void {
    if (isWanted) this.due.add(PIN_SET_UP);
    else this.due.delete(PIN_SET_UP);
  }

  /** Returns the reality check that hasn't been shown yet, and removes it from the queue. */
  takeRealityCheck(): RealityCheckData | undefined {
    const data = this.realityCheck;
    this.realityCheck = undefined;
    return data;
  }

  isDue(dialog: CompulsoryDialog): boolean {
    return dialog === REALITY_CHECK ? !!this.realityCheck : this.due.has(dialog);
  }

  /**
   * Called when the server has accepted the player's answer to `dialog`. The dialog may stay open to confirm this. The
   * next compulsory dialog opens only after this one has closed.
   */
  markAnswered(dialog: CompulsoryDialog): void {
    this.due.delete(dialog);
    this.closedAt.set(dialog, ++this.sequence);
    this.guardWayBack();
  }

  resume(): void {
    this.openNext();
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
    this.guardWayBack();
    // Dialogs wait until the first page is shown, and during each navigation. Afterwards, `follow()` calls this method
    // again.
    if (!this.isPlayerKnown || !this.router.navigated || this.isClosing || this.router.currentNavigation()) return;
    const current = this.dialogs.current;
    // The next dialog waits until the player has closed the open one, even if that has no route. Only the phone app's
    // login dialog (`PIN_SET_UP`) is replaced without waiting.
    if (current ? current === this.open || current !== PIN_SET_UP : this.isAnyDialogOpen()) return;
    const next = inOrder.find((dialog) => this.isDue(dialog) && !this.mustWait(dialog));
    if (!next) {
      // Closes the phone app's login dialog. It stayed open only for setting up a PIN, which `mustWait()` has now
      // postponed. The PIN stays in the queue.
      if (current === PIN_SET_UP && this.due.has(PIN_SET_UP)) void this.dialogs.close(current);
      return;
    }
    this.open = next;
    void this.dialogs.open(next, next === PIN_SET_UP ? { queryParams: { setUpPin: true } } : undefined);
  }

  /**
   * Whether the dialog has to wait. Over the pages of `OPEN_WITHOUT_TERMS`, neither the terms dialog nor most of the
   * others open until the player has accepted the new terms.
   */
  private mustWait(dialog: CompulsoryDialog): boolean {
    if (dialog === 'responsible-gaming-set-limits' && LIMITS_PAGES.includes(this.page)) return true;
    if (dialog === PIN_SET_UP && this.isResultOpen()) return true;
    const isBehindTerms = dialog === PIN_SET_UP || dialog in askedByInfo;
    return isBehindTerms && this.due.has('accept-new-terms') && OPEN_WITHOUT_TERMS.test(this.page);
  }

  /** Updates `open` and `shown` after a navigation, and then opens the next dialog that is due. */
  private follow(): void {
    const current = this.dialogs.current;
    const left = this.open;
    // Whether the compulsory dialog was really on the screen. If another dialog opened in its place, the player hasn't
    // closed it, and it is still due.
    const wasShown = left === this.shown;
    this.shown = dialogOf(this.router.parseUrl(this.router.url));
    // The open compulsory dialog, whoever has opened it. `PIN_SET_UP` is left out, because its route is also the phone
    // app's ordinary login.
    const own = inOrder.find((dialog) => dialog === current && dialog !== PIN_SET_UP);
    if (own) this.open = own;
    else if (current !== left) this.open = undefined;
    if (left && wasShown && left !== this.open && !unavoidable.includes(left)) {
      // While raised limits are unconfirmed, every balance response asks for the dialog about them. If the player
      // closes it without answering, those repeated requests are ignored. It can open again only after a balance
      // response that doesn't ask for it.
      const isUnanswered = left === LIMIT_INCREASES && (this.due.has(left) || this.closedAt.get(left) === Infinity);
      this.markAnswered(left);
      if (isUnanswered) this.closedAt.set(left, Infinity);
    }
    this.guardWayBack();
    // `openNext()` does nothing while the router is still finishing this navigation, so it is called after the
    // rendering.
    afterNextRender(() => this.openNext(), { injector: this.injector });
  }

  /**
   * Blocks the back button while a dialog that must be answered is open. Only the latest subscriber is notified of a
   * press, so call this after the dialog has opened.
   */
  private guardWayBack(): void {
    const { open } = this;
    const mustStay = !!open && open === this.shown && unavoidable.includes(open) && this.due.has(open);
    if (mustStay) this.backButtonBlock ??= this.backbutton.subscribe(() => undefined);
    else {
      this.backButtonBlock?.unsubscribe();
      this.backButtonBlock = undefined;
    }
  }

  private forget(): void {
    // Before the user info has arrived, the PIN dialog stays in the queue, because it was queued for the player who is
    // just logging in.
    if (this.isPlayerKnown) this.due.delete(PIN_SET_UP);
    this.isPlayerKnown = false;
    for (const dialog of inOrder) if (dialog !== PIN_SET_UP) this.due.delete(dialog);
    this.closedAt.delete(LIMIT_INCREASES);
    this.realityCheck = undefined;
    this.confirmLimits.next(undefined);
    const open = this.open;
    this.open = undefined;
    this.guardWayBack();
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
