/** Receives the keys of the on-screen keyboard. */
export interface KeyboardTarget {
  /** At the cursor where there is one, else at the end. */
  addChar(character: string): void;
  /** The character before the cursor, or the last one. */
  removeLastChar(): void;
  clear(): void;
  setValue(text: string): void;
  /** Moves the cursor. */
  left?(): void;
  right?(): void;
  /** The keyboard has gone. */
  close(): void;
  /** Brings the field out from under the keyboard. */
  reveal?(): void;
  /** False once the field has left the page. */
  isThere?(): boolean;
}
