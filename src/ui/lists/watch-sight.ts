/**
 * Reports whether the element is on the screen: once at the start, then whenever it comes into view or leaves it.
 * `ahead` extends the screen by so many pixels above and below. Returns the function that stops the reports.
 */
export function watchSight(
  element: Element,
  onChange: (sight: IntersectionObserverEntry) => void,
  ahead = 0,
): () => void {
  // Only the last of several changes counts: Chromium up to 138 may report "out of view" and "in view" in one call, and
  // nothing afterwards.
  const observer = new IntersectionObserver((changes) => onChange(changes.at(-1)!), { rootMargin: `${ahead}px 0px` });
  observer.observe(element);
  return () => observer.disconnect();
}
