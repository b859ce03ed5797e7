import { DOCUMENT, Service, inject, signal } from '@angular/core';
import type { KeyboardTarget } from './keyboard-target';
import { VirtualKeyboardFrameTarget } from './virtual-keyboard-frame-target';

export const KeyboardType = { Alpha: 0, Numeric: 1, Keypad: 2, Pinpad: 3 } as const;
export type KeyboardType = (typeof KeyboardType)[keyof typeof KeyboardType];

/** A tap on these leaves the keyboard open. */
const KEEPS_OPEN = 'button:not([aria-disabled="true"]), input, .virtual-keyboard-input, .keypad-keys, .keypad-value';

/** Which field receives the keys of the on-screen keyboard, and which keys are shown. */
@Service()
export class VirtualKeyboardService {
  private readonly document = inject(DOCUMENT);
  private readonly element = signal<KeyboardTarget | undefined>(undefined);
  private readonly type = signal<KeyboardType | undefined>(undefined);

  /** Nothing while the keyboard is hidden. */
  readonly currentElement = this.element.asReadonly();
  readonly currentKeyboardType = this.type.asReadonly();

  constructor() {
    this.document.addEventListener('click', ({ target }) => {
      if (this.element() && target instanceof Element && !target.closest(KEEPS_OPEN)) this.close();
    });
    this.document.defaultView?.addEventListener('message', (event) => this.onMessage(event));
  }

  /** Ends the editing of the field before. */
  onFocus(element: KeyboardTarget, type: KeyboardType = KeyboardType.Keypad): void {
    if (element !== this.element()) this.close();
    this.element.set(element);
    this.type.set(type);
  }

  /** Ends the editing; the field keeps what was typed. */
  close(): void {
    const element = this.element();
    this.hideKeyboard();
    element?.close();
  }

  hideKeyboard(): void {
    this.element.set(undefined);
    this.type.set(undefined);
  }

  private onMessage({ data, source, origin }: MessageEvent): void {
    const { action, data: wish } = (data ?? {}) as { action?: unknown; data?: { type?: unknown } };
    if (action !== 'openKeyboard' && action !== 'closeKeyboard') return;
    // Whoever asks receives what the player types.
    if (!this.isEmbedded(source, origin)) return;
    if (action === 'openKeyboard')
      this.onFocus(
        new VirtualKeyboardFrameTarget(source as Window, origin),
        wish?.type === 'text' ? KeyboardType.Alpha : KeyboardType.Keypad,
      );
    // A page ends its own entry, not one of the betslip's.
    else if (this.element() instanceof VirtualKeyboardFrameTarget) this.hideKeyboard();
  }

  /** A frame that the app itself shows, still on the page that the app has put there. */
  private isEmbedded(source: MessageEventSource | null, origin: string): boolean {
    const frames = [...this.document.querySelectorAll('iframe')];
    const frame = frames.find(({ contentWindow }) => contentWindow && contentWindow === source);
    return !!frame?.src && URL.parse(frame.src)?.origin === origin;
  }
}
