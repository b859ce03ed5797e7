/** Receives the keys of the on-screen keyboard. */
export interface KeyboardTarget {
  addChar(character: string): void;
  removeLastChar(): void;
  clear(): void;
  setValue(text: string): void;
  /** The keyboard has gone. */
  close(): void;
}
