/**
 * The first items that fit, up to `most`. The rest isn't looked at: a match works out its odds only when somebody looks
 * at it.
 */
export function firstThat<T>(all: readonly T[], most: number, fits: (one: T) => boolean): T[] {
  const found: T[] = [];
  for (const one of all) {
    if (found.length >= most) break;
    if (fits(one)) found.push(one);
  }
  return found;
}
