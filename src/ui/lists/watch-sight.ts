export function watchSight(
  element: Element,
  onChange: (sight: IntersectionObserverEntry) => void,
  ahead = 0,
): () => void {
  // Uses only the last change. Chromium up to version 138 may report "out of view" and "in view" in the same call.
  const observer = new IntersectionObserver((changes) => onChange(changes.at(-1)!), { rootMargin: `${ahead}px 0px` });
  observer.observe(element);
  return () => observer.disconnect();
}
