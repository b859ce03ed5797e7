/**
 * The browser's local storage. The player may have blocked it, and it may be full: then a text is kept in memory until
 * the app is closed.
 */
export const plainStorage = {
  read(name: string): string | null {
    if (unkept.has(name)) return unkept.get(name) ?? null;
    try {
      return localStorage.getItem(name);
    } catch {
      return null;
    }
  },

  /** False for a text that the browser's storage has refused: only this tab has it. */
  isKept: (name: string): boolean => !unkept.has(name),

  /** Null removes the text. */
  write(name: string, text: string | null): void {
    unkept.delete(name);
    try {
      if (text === null) localStorage.removeItem(name);
      else localStorage.setItem(name, text);
    } catch {
      unkept.set(name, text);
      forget(name);
    }
  },
};

const unkept = new Map<string, string | null>();

/** Removes a text that couldn't be overwritten: at the next start, no text is better than an outdated one. */
function forget(name: string): void {
  try {
    localStorage.removeItem(name);
  } catch {
    // The browser's storage refuses every access, so no old text can be read from it either.
  }
}
