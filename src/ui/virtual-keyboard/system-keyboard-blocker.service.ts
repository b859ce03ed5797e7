import { DOCUMENT, Service, inject } from '@angular/core';
import { type TextField, TextFieldTarget } from './text-field-target';
import { KeyboardType, VirtualKeyboardService } from './virtual-keyboard.service';

/** Attribute of fields for which the device's own keyboard is blocked. Its value is the `inputmode` that they had. */
const MARK = 'nosyskeyboard';
const TEXT_FIELDS =
  'textarea, input:not([type=button], [type=checkbox], [type=color], [type=file], [type=radio], [type=range], ' +
  '[type=reset], [type=submit])';

/** Makes the on-screen keyboard open for every text field of the page. For terminals, which have no other keyboard. */
@Service()
export class SystemKeyboardBlocker {
  private readonly document = inject(DOCUMENT);
  private readonly keyboard = inject(VirtualKeyboardService);

  constructor() {
    // "Escape" closes only the keyboard: dialogs and the betslip receive the event later, and ignore it because its
    // default was prevented.
    this.document.addEventListener(
      'keydown',
      (event) => {
        if (event.key !== 'Escape' || !this.keyboard.currentElement()) return;
        event.preventDefault();
        this.keyboard.close();
      },
      true,
    );
    // Fields are marked before they get the focus, as the focus would open the device's own keyboard.
    this.document.addEventListener('pointerdown', ({ target }) => void fieldOf(target), true);
    this.document.addEventListener('focusin', ({ target }) => {
      const field = fieldOf(target);
      if (!field || field.readOnly || this.isTyping(field)) return;
      this.keyboard.onFocus(new TextFieldTarget(field), this.typeOf(field));
    });
    this.document.addEventListener('focusout', ({ target }) => {
      const field = fieldOf(target);
      if (field && this.isTyping(field)) this.keyboard.close();
    });
  }

  private isTyping(field: TextField): boolean {
    const target = this.keyboard.currentElement();
    return target instanceof TextFieldTarget && target.field === field;
  }

  private typeOf(field: TextField): KeyboardType {
    const wanted = field.getAttribute(MARK) || field.type;
    if (wanted === 'numeric') return KeyboardType.Pinpad;
    return this.keyboard.switched() || ['decimal', 'number', 'tel'].includes(wanted)
      ? KeyboardType.Numeric
      : KeyboardType.Alpha;
  }
}

function fieldOf(target: EventTarget | null): TextField | null {
  const field = target instanceof Element ? target.closest<TextField>(TEXT_FIELDS) : null;
  if (field && !field.hasAttribute(MARK)) {
    field.setAttribute(MARK, field.inputMode);
    field.inputMode = 'none';
    // The browser would offer what was typed to the next customer.
    field.autocomplete = 'off';
  }
  return field;
}
