/** Receives the keys of the on-screen keyboard. */
export interface KeyboardTarget {
  /** Adds a character at the cursor where there is one, else at the end. */
  addChar(character: string): void;
  /** Removes the character before the cursor, or the text's last character where there is no cursor. */
  removeLastChar(): void;
  clear(): void;
  setValue(text: string): void;
  /** Moves the cursor. */
  left?(): void;
  right?(): void;
  /** Called when the keyboard was closed. */
  close(): void;
  /** Brings the field out from under the keyboard. */
  reveal?(): void;
  /** False once the field was removed from the page. */
  isThere?(): boolean;
}
