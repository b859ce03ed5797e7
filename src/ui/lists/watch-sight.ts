/**
 * Tells whether the element is on the screen: once at the start, then whenever it comes into sight or leaves it.
 * `ahead` adds so many pixels above and below the screen. Returns the function that ends the watch.
 */
export function watchSight(element: Element, tell: (sight: IntersectionObserverEntry) => void, ahead = 0): () => void {
  // Only the last of several changes counts: Chromium up to 138 may bring "out of sight" and "in sight" in one call,
  // and nothing after.
  const observer = new IntersectionObserver((changes) => tell(changes.at(-1)!), { rootMargin: `${ahead}px 0px` });
  observer.observe(element);
  return () => observer.disconnect();
}
