/**
 * The offer names more regions than there are flags. One listener for all icons: lists have hundreds of them, and errors
 * of images don't bubble.
 */
export function hideBrokenIcons(): void {
  const hide = ({ target }: Event) => {
    if (target instanceof HTMLImageElement && target.matches('.qv-flag, .qv-ico')) target.hidden = true;
  };
  document.addEventListener('error', hide, { capture: true });
}
