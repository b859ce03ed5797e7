import { DOCUMENT, Service, inject, signal } from '@angular/core';
import { installation } from '../../environments/installation';
import type { KeyboardTarget } from './keyboard-target';
import { VirtualKeyboardFrameTarget } from './virtual-keyboard-frame-target';

export const KeyboardType = { Alpha: 0, Numeric: 1, Keypad: 2, Pinpad: 3 } as const;
export type KeyboardType = (typeof KeyboardType)[keyof typeof KeyboardType];

/**
 * A tap on these parts of the page leaves the on-screen keyboard open; any other tap closes it. The area around a
 * dialog is a button, too, but a tap there closes the keyboard.
 */
const KEEPS_OPEN =
  'button:not([aria-disabled="true"]):not(.qv-overlay), input, textarea, .virtual-keyboard-input, .keypad-keys, ' +
  '.keypad-value, virtual-keyboard';

/** Which field receives the keys of the on-screen keyboard, and which keys are shown. */
@Service()
export class VirtualKeyboardService {
  private readonly document = inject(DOCUMENT);
  private readonly element = signal<KeyboardTarget | undefined>(undefined);
  private readonly type = signal<KeyboardType | undefined>(undefined);
  private readonly shift = signal(false);
  private readonly digits = signal(false);
  /**
   * Hides the keyboard when its field was removed: fields disappear with their dialog or page, and no event reports
   * that.
   */
  private readonly changes = new MutationObserver(() => {
    if (this.element()?.isThere?.() === false) this.hideKeyboard();
  });

  /** The field that is typed into; none while the keyboard is hidden. */
  readonly currentElement = this.element.asReadonly();
  readonly currentKeyboardType = this.type.asReadonly();
  /** Whether Shift is on: the next letters are capitals. */
  readonly activShift = this.shift.asReadonly();
  /** The user has changed from letters to digits; the next field begins with digits, too. */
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

  /** Shows the keyboard for a field, and ends the editing of the field before. */
  onFocus(element: KeyboardTarget, type: KeyboardType = KeyboardType.Keypad): void {
    const wasSwitched = this.digits();
    if (element !== this.element()) this.close();
    this.digits.set(wasSwitched);
    this.element.set(element);
    this.type.set(type);
    if (element.isThere) this.changes.observe(this.document.body, { childList: true, subtree: true });
  }

  /** Hides the keyboard and ends the editing; the field keeps what was typed. */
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
    // A page that asks for the keyboard receives what the player types, so not every page may.
    const frame = this.findFrame(source, origin);
    if (!frame) return;
    if (action === 'openKeyboard')
      this.onFocus(
        new VirtualKeyboardFrameTarget(source as Window, origin, frame),
        request?.type === 'text' ? KeyboardType.Alpha : KeyboardType.Keypad,
      );
    // A framed page may close the keyboard for its own fields only, not for the app's.
    else if (!this.isTargetLocal) this.hideKeyboard();
  }

  /**
   * The visible frame of the app that a message came from. Its origin must be that of the page that the app has opened
   * in the frame, or one that the installation record lists in `frames`.
   */
  private findFrame(source: MessageEventSource | null, origin: string): HTMLIFrameElement | undefined {
    const frames = [...this.document.querySelectorAll('iframe')];
    const frame = frames.find(({ contentWindow }) => contentWindow && contentWindow === source);
    const isOurs = [frame?.src, ...(installation.frames ?? [])].some((one) => one && URL.parse(one)?.origin === origin);
    return isOurs && frame?.checkVisibility?.() !== false ? frame : undefined;
  }
}
