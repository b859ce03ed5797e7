import { DOCUMENT, Service, effect, inject, untracked } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { fromEvent, map } from 'rxjs';
import { LocalStorageNamespace } from '../../core/device/local-storage.service';
import { READING_TIME, SnackbarService } from '../../core/messages/snackbar.service';
import { AuthorizationService } from '../../session/authorization.service';
import { type PendingOperation, PendingOperations } from './pending-operations';

interface Notice extends PendingOperation {
  readonly content: string;
  readonly isShown: boolean;
  readonly at: number;
}

/**
 * Milliseconds after which a terminal may have another customer. That is enough for a reload. A terminal that was
 * switched off, or on which a player was logged in, has another customer afterwards.
 */
const CUSTOMER_STAYS = 10_000;

/**
 * Notices of how a player's bet, payout or early cash-out has ended, each kept until he has had the time to read it. A
 * player who has logged out reads them after his next login.
 */
@Service()
export class UnreadNotices {
  private readonly document = inject(DOCUMENT);
  private readonly session = inject(AuthorizationService);
  private readonly snackbar = inject(SnackbarService);
  private readonly pending = new PendingOperations<Notice>({
    store: LocalStorageNamespace.PAYOUTS,
    field: 'notices',
    isUnderWay: ({ isShown }) => isShown,
    cutOff: { isShown: false },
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

  /** `isShown`: the player can already read the same words, on the page or in a notice that the page shows itself. */
  add({ key, player }: PendingOperation, content: string, isShown = false): void {
    // Without a player nobody would know later to whom the notice belongs.
    if (player === undefined) return;
    const isOwn = this.pending.isOwn({ key, player });
    const notice = this.pending.add({ key, player, content, isShown: isShown && isOwn, at: Date.now() });
    if (notice.isShown) this.forgetOnceRead(notice);
  }

  private show(unshown: readonly Notice[]): void {
    for (const notice of unshown) if (this.hasReaderGone(notice)) this.pending.remove(notice);
    const notices = unshown.filter((notice) => this.pending.find(notice));
    if (notices.length === 0) return;
    // All notices go into one snackbar: a second one would take the first one's place.
    this.snackbar.show({ content: notices.map(({ content }) => content).join(' • ') });
    for (const notice of notices) {
      this.pending.change(notice, { isShown: true });
      this.forgetOnceRead(notice);
    }
  }

  /** All customers share a terminal's own account: only the time tells whether a notice's reader is still there. */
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
