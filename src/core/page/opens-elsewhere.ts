/** A click that opens its link in another tab or window, or saves it: the browser's own affair. */
export const opensElsewhere = (event: MouseEvent, anchor: HTMLAnchorElement): boolean =>
  event.button !== 0 ||
  event.ctrlKey ||
  event.metaKey ||
  event.shiftKey ||
  event.altKey ||
  !['', '_self'].includes(anchor.target) ||
  anchor.hasAttribute('download');
