import { DOCUMENT, Service, effect, inject, untracked } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { fromEvent, map } from 'rxjs';
import { LocalStorageNamespace } from '../../core/device/local-storage.service';
import { hasFields } from '../../core/device/stored-list';
import { READING_TIME, SnackbarService } from '../../core/messages/snackbar.service';
import { AuthorizationService } from '../../session/authorization.service';
import { type PendingOperation, PendingOperations } from './pending-operations';

interface Notice extends PendingOperation {
  readonly content: string;
  readonly isShown: boolean;
  readonly at: number;
}

/**
 * On a terminal, notices older than this many milliseconds are deleted, because the next customer may already be there.
 */
const CUSTOMER_STAYS = 10_000;

/**
 * Notices about the results of bets, payouts and early cash-outs. Each notice is stored until the player has had time
 * to read it, even after a logout.
 */
@Service()
export class UnreadNotices {
  private readonly document = inject(DOCUMENT);
  private readonly session = inject(AuthorizationService);
  private readonly snackbar = inject(SnackbarService);
  private readonly pending = new PendingOperations<Notice>({
    store: LocalStorageNamespace.PAYOUTS,
    field: 'notices',
    isReadable: hasFields('key', 'content'),
    isUnderWay: ({ isShown }) => isShown,
    ifInterrupted: { isShown: false },
  });
  private readonly isHidden = toSignal(
    fromEvent(this.document, 'visibilitychange').pipe(map(() => this.document.hidden)),
    { initialValue: this.document.hidden },
  );

  constructor() {
    effect(() => {
      const unshown = this.pending.own().filter(({ isShown }) => !isShown);
      if (unshown.length > 0 && !this.isHidden()) untracked(() => this.show(unshown));
    });
  }

  /** `isShown` means that the page already shows the same message. */
  add({ key, player }: PendingOperation, content: string, isShown = false): void {
    // Only the player who started the operation may see its notice. If he isn't known, no notice is stored.
    if (player === undefined) return;
    const isOwn = this.pending.isOwn({ key, player });
    const notice = this.pending.add({ key, player, content, isShown: isShown && isOwn, at: Date.now() });
    if (notice.isShown) this.forgetOnceRead(notice);
  }

  private show(unshown: readonly Notice[]): void {
    for (const notice of unshown) if (this.hasReaderGone(notice)) this.pending.remove(notice);
    const notices = unshown.filter((notice) => this.pending.find(notice));
    if (notices.length === 0) return;
    // A second snackbar would replace the first one, so all notices are shown together.
    this.snackbar.show({ content: notices.map(({ content }) => content).join(' • ') });
    for (const notice of notices) {
      this.pending.change(notice, { isShown: true });
      this.forgetOnceRead(notice);
    }
  }

  /**
   * All customers of a terminal share one account, so only the age of a notice suggests whether its customer is still
   * there.
   */
  private hasReaderGone({ at }: Notice): boolean {
    return this.session.isLoggedInAsTerminal() && Math.abs(Date.now() - at) > CUSTOMER_STAYS;
  }

  private forgetOnceRead(notice: Notice): void {
    setTimeout(() => {
      if (this.pending.isOwn(notice) && !this.isHidden()) this.pending.remove(notice);
      else this.pending.change(notice, { isShown: false });
    }, READING_TIME);
  }
}
