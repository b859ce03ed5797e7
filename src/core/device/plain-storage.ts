/** The browser's `localStorage`. If it is full or blocked, texts are kept in memory until the app is closed. */
export const plainStorage = {
  read(name: string): string | null {
    if (unkept.has(name)) return unkept.get(name) ?? null;
    try {
      return localStorage.getItem(name);
    } catch {
      return null;
    }
  },

  /** False if the browser refused to store this text. Other tabs can't read it then. */
  isKept: (name: string): boolean => !unkept.has(name),

  /** Stores a text, or removes it if `text` is null. */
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

/** Removes an old text that couldn't be overwritten. At the next start, no text is better than an outdated one. */
function forget(name: string): void {
  try {
    localStorage.removeItem(name);
  } catch {
    // The old text couldn't be deleted, because the browser blocks its storage. The error is harmless, because the app
    // can't read the old text from a blocked storage.
  }
}
