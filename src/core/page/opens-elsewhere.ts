/**
 * Whether the click opens the link in another tab or window, or downloads it. The browser handles such clicks by
 * itself.
 */
export const opensElsewhere = (event: MouseEvent, anchor: HTMLAnchorElement): boolean =>
  event.button !== 0 ||
  event.ctrlKey ||
  event.metaKey ||
  event.shiftKey ||
  event.altKey ||
  !['', '_self'].includes(anchor.target) ||
  anchor.hasAttribute('download');
