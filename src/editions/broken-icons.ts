import { fromEvent, take } from 'rxjs';
import { backoff } from '../core/requests/backoff';

const MOST_ATTEMPTS = 5;

/**
 * Hides icons that can't be had: the offer names more regions than there are flags. An icon that failed for want of a
 * connection is loaded again later. One listener serves all: lists have hundreds, and errors of images don't bubble.
 */
export function hideBrokenIcons(): void {
  const attempts = new WeakMap<HTMLImageElement, number>();
  const tryAgain = (icon: HTMLImageElement) => {
    const attempt = (attempts.get(icon) ?? 0) + 1;
    if (attempt > MOST_ATTEMPTS || isUnknown(icon.src)) return;
    attempts.set(icon, attempt);
    const failed = icon.src;
    backoff(attempt, fromEvent(window, 'online'))
      .pipe(take(1))
      // Setting an icon's address again, though it is the same, makes the browser ask for it again.
      .subscribe(() => icon.isConnected && icon.src === failed && (icon.src = failed));
  };
  const follow = ({ type, target }: Event) => {
    if (!(target instanceof HTMLImageElement) || !target.matches('.qv-flag, .qv-ico')) return;
    target.hidden = type === 'error';
    if (type === 'error') tryAgain(target);
    else attempts.delete(target);
  };
  for (const type of ['error', 'load']) document.addEventListener(type, follow, { capture: true });
}

/** Whether the server has said that there is no file at this address. */
function isUnknown(address: string): boolean {
  const [answer] = performance.getEntriesByName(address).slice(-1) as PerformanceResourceTiming[];
  return answer?.responseStatus === 404;
}
