/**
 * The first `most` entries that fit. The others aren't looked at, as a match works its odds out when somebody looks.
 */
export function firstThat<T>(all: readonly T[], most: number, fits: (one: T) => boolean): T[] {
  const found: T[] = [];
  for (const one of all) {
    if (found.length >= most) break;
    if (fits(one)) found.push(one);
  }
  return found;
}
