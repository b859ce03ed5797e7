/** After a refusal: brings the first field in error into view, or else the beginning of the form. */
export function showFirstError(form: HTMLElement): void {
  const errors = [...form.querySelectorAll<HTMLElement>('.is-alerted')];
  const error = errors.find((one) => one.checkVisibility());
  if (error) {
    // The submit button is scrolled into view as well, if there is room for both.
    const buttons = [...form.querySelectorAll('[type="submit"]')];
    for (const target of [buttons.find((button) => button.checkVisibility()), error])
      target?.scrollIntoView({ block: 'nearest' });
  } else showBeginning(form);
  takeFocus(form, error?.querySelector<HTMLElement>('input, button') ?? form);
}

export function showBeginning(form: HTMLElement): void {
  form.closest('.qv-sheet')?.scrollTo({ top: 0 });
  takeFocus(form, form);
}

/** A player who has tapped the form's button isn't typing, so his phone's keyboard must stay closed. */
function takeFocus(form: HTMLElement, target: HTMLElement): void {
  const { activeElement } = document;
  const isOnButton =
    form.contains(activeElement) &&
    activeElement?.matches('button:not(:focus-visible)') &&
    activeElement.checkVisibility();
  if (!isOnButton) target.focus({ preventScroll: true });
}
