import { DOCUMENT, Service, inject, signal } from '@angular/core';
import { installation } from '../../environments/installation';
import type { KeyboardTarget } from './keyboard-target';
import { VirtualKeyboardFrameTarget } from './virtual-keyboard-frame-target';

export const KeyboardType = { Alpha: 0, Numeric: 1, Keypad: 2, Pinpad: 3 } as const;
export type KeyboardType = (typeof KeyboardType)[keyof typeof KeyboardType];

/**
 * A tap on one of these elements leaves the on-screen keyboard open. A tap anywhere else, such as on the area around a
 * dialog, closes the keyboard.
 */
const KEEPS_OPEN =
  'button:not([aria-disabled="true"]):not(.qv-overlay), input, textarea, .virtual-keyboard-input, .keypad-keys, ' +
  '.keypad-value, virtual-keyboard';

/** Opens and closes the on-screen keyboard, and passes its input to the right field. */
@Service()
export class VirtualKeyboardService {
  private readonly document = inject(DOCUMENT);
  private readonly element = signal<KeyboardTarget | undefined>(undefined);
  private readonly type = signal<KeyboardType | undefined>(undefined);
  private readonly shift = signal(false);
  private readonly digits = signal(false);
  /** Hides the keyboard if its field disappears, for example because a dialog was closed. No event reports that. */
  private readonly changes = new MutationObserver(() => {
    if (this.element()?.isThere?.() === false) this.hideKeyboard();
  });

  /** The field that the keyboard types into; undefined while the keyboard is hidden. */
  readonly currentElement = this.element.asReadonly();
  readonly currentKeyboardType = this.type.asReadonly();
  readonly activShift = this.shift.asReadonly();
  /**
   * Whether the user has switched from letters to digits. If he has, the keyboard also shows digits for the next field.
   */
  readonly switched = this.digits.asReadonly();

  constructor() {
    this.document.addEventListener('click', ({ target }) => {
      if (this.element() && target instanceof Element && !target.closest(KEEPS_OPEN)) this.close();
    });
    this.document.defaultView?.addEventListener('message', (event) => this.onMessage(event));
  }

  get isTargetLocal(): boolean {
    return !(this.element() instanceof VirtualKeyboardFrameTarget);
  }

  /** Shows the keyboard for a field. If it was open for another field, it is closed there first. */
  onFocus(element: KeyboardTarget, type: KeyboardType = KeyboardType.Keypad): void {
    const wasSwitched = this.digits();
    if (element !== this.element()) this.close();
    this.digits.set(wasSwitched);
    this.element.set(element);
    this.type.set(type);
    if (element.isThere) this.changes.observe(this.document.body, { childList: true, subtree: true });
  }

  /** Hides the keyboard and notifies its field. The field keeps its text. */
  close(): void {
    const element = this.element();
    this.hideKeyboard();
    element?.close();
  }

  hideKeyboard(): void {
    this.changes.disconnect();
    this.element.set(undefined);
    this.type.set(undefined);
    this.shift.set(false);
    this.digits.set(false);
  }

  charClicked(character: string): void {
    this.element()?.addChar(this.shift() ? character.toLocaleUpperCase('pl') : character);
  }
  shiftClicked(): void {
    this.shift.update((isOn) => !isOn);
  }
  numericClicked(): void {
    this.digits.set(true);
    this.type.set(KeyboardType.Numeric);
  }
  keyboardClicked(): void {
    this.digits.set(false);
    this.type.set(KeyboardType.Alpha);
  }

  private onMessage({ data, source, origin }: MessageEvent): void {
    const { action, data: request } = (data ?? {}) as { action?: unknown; data?: { type?: unknown } };
    if (action !== 'openKeyboard' && action !== 'closeKeyboard') return;
    // A page that opens the keyboard receives everything that the player types. So only trusted pages may open it.
    const frame = this.findFrame(source, origin);
    if (!frame) return;
    if (action === 'openKeyboard')
      this.onFocus(
        new VirtualKeyboardFrameTarget(source as Window, origin, frame),
        request?.type === 'text' ? KeyboardType.Alpha : KeyboardType.Keypad,
      );
    // A page in an iframe must not close the keyboard while the player types into one of the app's own fields.
    else if (!this.isTargetLocal) this.hideKeyboard();
  }

  /**
   * Returns the visible iframe that sent a message. The sender's origin must be that of the iframe's `src`, or one in
   * the installation record's `frames`. The iframe may have moved on to another site, which must not receive what the
   * player types.
   */
  private findFrame(source: MessageEventSource | null, origin: string): HTMLIFrameElement | undefined {
    const frames = [...this.document.querySelectorAll('iframe')];
    const frame = frames.find(({ contentWindow }) => contentWindow && contentWindow === source);
    const isOurs = [frame?.src, ...(installation.frames ?? [])].some((one) => one && URL.parse(one)?.origin === origin);
    return isOurs && frame?.checkVisibility?.() !== false ? frame : undefined;
  }
}
