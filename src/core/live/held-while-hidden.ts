import { type Observable, Subject } from 'rxjs';
import { inSlices } from './in-slices';

/**
 * How many live updates a hidden page holds back at most. Fewer matches and markets change at one time, but a tab may
 * be hidden for days, and every match that starts adds its own updates.
 */
const MOST_HELD = 1000;

/**
 * Live updates for a page that may be hidden. While the page is shown, updates pass at once. While it is hidden, only
 * the latest update of each match or market is kept (`keyOf` tells which one it is about). These pass once the page
 * shows again, in the order in which the matches or markets first had updates.
 */
export class HeldWhileHidden<Update> extends Subject<Update> {
  private readonly held = new Map<string, Update>();
  private isVisible = true;

  constructor(
    visible: Observable<boolean>,
    private readonly keyOf: (update: Update) => string,
  ) {
    super();
    visible.subscribe((isVisible) => {
      this.isVisible = isVisible;
      if (isVisible) this.release();
    });
  }

  override next(update: Update): void {
    // Updates must not overtake earlier ones that are still being released.
    if (this.isVisible && !this.held.size) super.next(update);
    else this.held.set(this.keyOf(update), update);
    if (this.held.size <= MOST_HELD) return;
    const [key, oldest] = this.held.entries().next().value!;
    this.held.delete(key);
    super.next(oldest);
  }

  /**
   * Drops all held updates when the connection is lost: everything is read anew then, and old updates must not
   * overwrite it.
   */
  forget(): void {
    this.held.clear();
  }

  private release(): void {
    inSlices(this.held, ([key, update]) => {
      // The page may be hidden again by now.
      if (this.isVisible && this.held.delete(key)) super.next(update);
    });
  }
}
