const LOCK = 'disable-scroll';
const HIDDEN_BAR = '--qv-hidden-bar';

/**
 * Keeps the page from scrolling, or lets it scroll again. While the page is locked, its scrollbar is hidden, and
 * `--qv-hidden-bar` has the scrollbar's width. The page leaves this space free, so that it doesn't move sideways.
 */
export function lockScroll({ body, documentElement: page }: Document, isLocked: boolean): void {
  if (body.classList.contains(LOCK) === isLocked) return;
  if (!isLocked) {
    body.classList.remove(LOCK);
    page.style.removeProperty(HIDDEN_BAR);
    return;
  }
  const { width } = page.getBoundingClientRect();
  body.classList.add(LOCK);
  page.style.setProperty(HIDDEN_BAR, `${page.getBoundingClientRect().width - width}px`);
}
