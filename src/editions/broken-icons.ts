import { fromEvent, take } from 'rxjs';
import { backoff } from '../core/requests/backoff';

const MOST_ATTEMPTS = 5;

/**
 * Hides icons that can't be loaded: some regions, for example, have no flag. Tries to load them again later, in case
 * the connection was down. Listens in the capture phase, because errors of images don't bubble.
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
      // Setting the same address again makes the browser request the icon again.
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

function isUnknown(address: string): boolean {
  const [answer] = performance.getEntriesByName(address).slice(-1) as PerformanceResourceTiming[];
  return answer?.responseStatus === 404;
}
