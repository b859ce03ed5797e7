import type { KeyboardTarget } from './keyboard-target';

/** Types into a field on a page in an iframe. Each key is sent to that page as a message. */
export class VirtualKeyboardFrameTarget implements KeyboardTarget {
  constructor(
    private readonly frame: Window,
    private readonly origin: string,
    private readonly element: Element,
  ) {}

  addChar(character: string): void {
    this.post('characterPressed', { character });
  }
  removeLastChar(): void {
    this.post('backspace');
  }
  clear(): void {
    this.post('clear');
  }
  setValue(value: string): void {
    this.post('value', { value });
  }
  left(): void {
    this.post('left');
  }
  right(): void {
    this.post('right');
  }
  close(): void {
    this.post('close');
  }
  reveal(): void {
    this.element.scrollIntoView({ block: 'start' });
  }
  isThere(): boolean {
    return !this.frame.closed;
  }

  private post(action: string, data?: object): void {
    this.frame.postMessage({ action, data }, this.origin);
  }
}
