/**
 * Scrolls to the first field in error, or to the beginning of the form if no field is marked. Call this after the
 * server has refused the form.
 */
export function showFirstError(form: HTMLElement): void {
  const errors = [...form.querySelectorAll<HTMLElement>('.is-alerted')];
  const error = errors.find((one) => one.checkVisibility());
  if (error) {
    // Scrolls to the submit button first and then to the field, so that both are visible if there is room.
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

/**
 * Gives the focus to `target`, unless the player has just tapped a button. After a tap, focusing a field would open the
 * phone's keyboard.
 */
function takeFocus(form: HTMLElement, target: HTMLElement): void {
  const { activeElement } = document;
  const isOnButton =
    form.contains(activeElement) &&
    activeElement?.matches('button:not(:focus-visible)') &&
    activeElement.checkVisibility();
  if (!isOnButton) target.focus({ preventScroll: true });
}
