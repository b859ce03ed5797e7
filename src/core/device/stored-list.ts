/**
 * Splits a stored list into the entries that the app can read, and the others. Another release may have stored the
 * others. They may stand for money, so every change of the list must keep them.
 */
export function splitList<T>(
  stored: unknown,
  isReadable: (entry: unknown) => boolean,
): [readable: T[], others: unknown[]] {
  const all: unknown[] = [stored ?? []].flat();
  return [all.filter(isReadable) as T[], all.filter((entry) => !isReadable(entry))];
}

/** Returns a function that tells whether a stored entry is a record with these fields. */
export const hasFields =
  (...fields: readonly string[]) =>
  (entry: unknown): boolean =>
    typeof entry === 'object' && fields.every((field) => (entry as Record<string, unknown> | null)?.[field] != null);
