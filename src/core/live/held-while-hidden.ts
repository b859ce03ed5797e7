import { type Observable, Subject } from 'rxjs';
import { inSlices } from './in-slices';

/**
 * Maximum number of live updates to hold back. A tab may be hidden for days, and without a limit it would collect more
 * and more of them.
 */
const MOST_HELD = 1000;

/**
 * Holds back live updates while the page is hidden, and emits them when it is visible again. Of several updates with
 * the same `keyOf`, only the latest is emitted.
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
    // A new update must not overtake older ones that are still held back.
    if (this.isVisible && !this.held.size) super.next(update);
    else this.held.set(this.keyOf(update), update);
    if (this.held.size <= MOST_HELD) return;
    const [key, oldest] = this.held.entries().next().value!;
    this.held.delete(key);
    super.next(oldest);
  }

  /**
   * Discards the updates that are held back. Call this when the connection is lost. Otherwise, these old updates would
   * later overwrite the reloaded data.
   */
  clear(): void {
    this.held.clear();
  }

  private release(): void {
    inSlices(this.held, ([key, update]) => {
      // The player may have hidden the page again while the updates are being emitted.
      if (this.isVisible && this.held.delete(key)) super.next(update);
    });
  }
}
