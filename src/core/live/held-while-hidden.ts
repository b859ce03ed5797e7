import { type Observable, Subject } from 'rxjs';
import { inSlices } from './in-slices';

/**
 * How many live news a hidden page holds back at most. Fewer matches and markets change at one time, but a tab may be
 * hidden for days, and every match that starts adds its own news.
 */
const MOST_HELD = 1000;

/**
 * Live news for a page that may be hidden. While the page is shown, news pass at once. While it is hidden, only the
 * latest news of each match or market are kept (`keyOf` tells which one they are about). They pass once the page shows
 * again, in the order in which the matches or markets first had news.
 */
export class HeldWhileHidden<News> extends Subject<News> {
  private readonly held = new Map<string, News>();
  private isVisible = true;

  constructor(
    visible: Observable<boolean>,
    private readonly keyOf: (news: News) => string,
  ) {
    super();
    visible.subscribe((isVisible) => {
      this.isVisible = isVisible;
      if (isVisible) this.release();
    });
  }

  override next(news: News): void {
    // News must not overtake earlier ones that are still being released.
    if (this.isVisible && !this.held.size) super.next(news);
    else this.held.set(this.keyOf(news), news);
    if (this.held.size <= MOST_HELD) return;
    const [key, oldest] = this.held.entries().next().value!;
    this.held.delete(key);
    super.next(oldest);
  }

  /**
   * Drops all held news when the connection is lost: everything is read anew then, and old news must not overwrite it.
   */
  forget(): void {
    this.held.clear();
  }

  private release(): void {
    inSlices(this.held, ([key, news]) => {
      // The page may be hidden again by now.
      if (this.isVisible && this.held.delete(key)) super.next(news);
    });
  }
}
