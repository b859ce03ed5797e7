/** After a refusal: leads to the first field that has something to mend, or to the beginning of the form. */
export function showFirstError(form: HTMLElement): void {
  const errors = [...form.querySelectorAll<HTMLElement>('.is-alerted')];
  const error = errors.find((one) => one.checkVisibility());
  if (error) {
    // The form's own button comes into sight, too, if there is room for the field and the button.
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

/** Whoever has tapped the form's button isn't typing: his phone's keyboard stays down. */
function takeFocus(form: HTMLElement, target: HTMLElement): void {
  const { activeElement } = document;
  const isOnButton =
    form.contains(activeElement) &&
    activeElement?.matches('button:not(:focus-visible)') &&
    activeElement.checkVisibility();
  if (!isOnButton) target.focus({ preventScroll: true });
}
