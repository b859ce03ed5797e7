/** A field that the on-screen keyboard types into. */
export interface KeyboardTarget {
  /** Adds a character at the cursor, or at the end if the field has no cursor. */
  addChar(character: string): void;
  /** Removes the character before the cursor, or the last character if the field has no cursor. */
  removeLastChar(): void;
  clear(): void;
  setValue(text: string): void;
  left?(): void;
  right?(): void;
  /** Called when the keyboard has closed. */
  close(): void;
  /** Scrolls the page so that the keyboard doesn't cover the field. */
  reveal?(): void;
  /** False if the field was removed from the page. */
  isThere?(): boolean;
}
