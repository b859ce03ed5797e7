import { DOCUMENT, Service, inject } from '@angular/core';
import { type TextField, TextFieldTarget } from './text-field-target';
import { KeyboardType, VirtualKeyboardService } from './virtual-keyboard.service';

/** Attribute of fields that don't open the device's own keyboard. Its value is the field's original `inputmode`. */
const MARK = 'nosyskeyboard';
const TEXT_FIELDS =
  'textarea, input:not([type=button], [type=checkbox], [type=color], [type=file], [type=radio], [type=range], ' +
  '[type=reset], [type=submit])';

/**
 * Opens the app's on-screen keyboard for every text field on the page. Used on terminals, which have no real keyboard.
 */
@Service()
export class SystemKeyboardBlocker {
  private readonly document = inject(DOCUMENT);
  private readonly keyboard = inject(VirtualKeyboardService);

  constructor() {
    // "Escape" must close only the on-screen keyboard. Dialogs and the betslip ignore the event because its default is
    // prevented.
    this.document.addEventListener(
      'keydown',
      (event) => {
        if (event.key !== 'Escape' || !this.keyboard.currentElement()) return;
        event.preventDefault();
        this.keyboard.close();
      },
      true,
    );
    // `fieldOf` also prevents the field from opening the device's own keyboard. So it must run before the field gets
    // the focus.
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
    // Without this, the browser would suggest one customer's input to the next customer.
    field.autocomplete = 'off';
  }
  return field;
}
