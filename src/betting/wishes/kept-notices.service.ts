import { DOCUMENT, Service, effect, inject, untracked } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { fromEvent, map } from 'rxjs';
import { LocalStorageNamespace } from '../../core/device/local-storage.service';
import { READING_TIME, SnackbarService } from '../../core/messages/snackbar.service';
import { type Wish, WishBook } from './wish-book';

interface Notice extends Wish {
  readonly content: string;
  readonly isShown: boolean;
}

/** How a wish has ended, kept until its player has had the time to read it. Else he is told when he is back. */
@Service()
export class KeptNotices {
  private readonly document = inject(DOCUMENT);
  private readonly snackbar = inject(SnackbarService);
  private readonly book = new WishBook<Notice>({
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
      const untold = this.book.own().filter(({ isShown }) => !isShown);
      if (untold.length > 0 && !this.isHidden()) untracked(() => this.show(untold));
    });
  }

  /** `isShown`: whoever is here is being told just now, by a page or a notice of its own. */
  add({ key, player }: Wish, content: string, isShown = false): void {
    // Nobody could be known again by it.
    if (player === undefined) return;
    const notice = this.book.add({ key, player, content, isShown: isShown && this.book.isOwn({ key, player }) });
    if (notice.isShown) this.forgetOnceRead(notice);
  }

  private show(notices: readonly Notice[]): void {
    // A second notice would take the first one's place.
    this.snackbar.show({ content: notices.map(({ content }) => content).join(' • ') });
    for (const notice of notices) {
      this.book.change(notice, { isShown: true });
      this.forgetOnceRead(notice);
    }
  }

  private forgetOnceRead(notice: Notice): void {
    setTimeout(() => {
      if (this.book.isOwn(notice) && !this.isHidden()) this.book.remove(notice);
      else this.book.change(notice, { isShown: false });
    }, READING_TIME);
  }
}
