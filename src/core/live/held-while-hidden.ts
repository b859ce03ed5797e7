import { type Observable, Subject } from 'rxjs';
import { inSlices } from './in-slices';

/**
 * How many live updates are held back at most while the page is hidden. Normally fewer matches and markets change, but
 * a tab may be hidden for days, and every match that starts adds its own updates.
 */
const MOST_HELD = 1000;

/**
 * Live updates for a page that may be hidden. While the page is shown, updates are emitted at once. While it is hidden,
 * only the latest update of each match or market is kept (`keyOf` says which one it is about). The kept updates are
 * emitted once the page is shown again, in the order in which the matches or markets were first updated.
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
    // A new update must not overtake earlier ones that are still waiting to be emitted.
    if (this.isVisible && !this.held.size) super.next(update);
    else this.held.set(this.keyOf(update), update);
    if (this.held.size <= MOST_HELD) return;
    const [key, oldest] = this.held.entries().next().value!;
    this.held.delete(key);
    super.next(oldest);
  }

  /**
   * Drops all held updates when the connection is lost: everything is then loaded again, and old updates must not
   * overwrite the new data.
   */
  clear(): void {
    this.held.clear();
  }

  private release(): void {
    inSlices(this.held, ([key, update]) => {
      // The page may be hidden again by now.
      if (this.isVisible && this.held.delete(key)) super.next(update);
    });
  }
}
