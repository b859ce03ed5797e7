/**
 * The browser's storage of texts by name. A player may have refused it, and it may be full: then a text lives as long
 * as the app runs.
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

  /** Null takes the text away. */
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

/** Removes a text that couldn't be renewed: better none at the next start than one that is no longer true. */
function forget(name: string): void {
  try {
    localStorage.removeItem(name);
  } catch {
    // The browser's storage refuses every access, so no old text can be read from it either.
  }
}
