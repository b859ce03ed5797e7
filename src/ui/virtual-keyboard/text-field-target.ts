import type { KeyboardTarget } from './keyboard-target';

export type TextField = HTMLInputElement | HTMLTextAreaElement;

/** Types into a text field on the page, and triggers the same events as a real keyboard. */
export class TextFieldTarget implements KeyboardTarget {
  constructor(readonly field: TextField) {}

  addChar(character: string): void {
    const { maxLength, value } = this.field;
    const [start, end] = this.selection;
    if (maxLength >= 0 && value.length - (end - start) + character.length > maxLength) return;
    this.write(value.slice(0, start) + character + value.slice(end), start + character.length);
  }

  removeLastChar(): void {
    const { value } = this.field;
    const [start, end] = this.selection;
    const from = start === end ? Math.max(start - 1, 0) : start;
    this.write(value.slice(0, from) + value.slice(end), from);
  }

  clear(): void {
    this.write('', 0);
  }
  setValue(text: string): void {
    this.write(text, text.length);
  }

  left(): void {
    this.moveTo(Math.max(this.selection[0] - 1, 0));
  }
  right(): void {
    this.moveTo(this.selection[1] + 1);
  }

  close(): void {
    this.field.dispatchEvent(new Event('change', { bubbles: true }));
    this.field.blur();
  }

  reveal(): void {
    this.field.scrollIntoView({ block: 'center' });
  }

  isThere(): boolean {
    return this.field.isConnected;
  }

  /** Start and end of the selected text. Number fields don't report them, so the end of the text is used for both. */
  private get selection(): [number, number] {
    const { selectionStart, selectionEnd, value } = this.field;
    return [selectionStart ?? value.length, selectionEnd ?? value.length];
  }

  private write(text: string, cursor: number): void {
    if (this.field.readOnly || this.field.disabled) return;
    this.field.dispatchEvent(new InputEvent('beforeinput', { bubbles: true }));
    this.field.value = text;
    this.moveTo(cursor);
    this.field.dispatchEvent(new Event('input', { bubbles: true }));
  }

  private moveTo(cursor: number): void {
    this.field.focus({ preventScroll: true });
    if (this.field.selectionStart !== null) this.field.setSelectionRange(cursor, cursor);
  }
}
