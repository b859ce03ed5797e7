/** Whether the browser handles this click by itself: it opens the link in another tab or window, or saves it. */
export const opensElsewhere = (event: MouseEvent, anchor: HTMLAnchorElement): boolean =>
  event.button !== 0 ||
  event.ctrlKey ||
  event.metaKey ||
  event.shiftKey ||
  event.altKey ||
  !['', '_self'].includes(anchor.target) ||
  anchor.hasAttribute('download');
