/**
 * Stops as soon as enough items are found. If every match were checked, the server would calculate the odds of hundreds
 * of matches for nothing.
 */
export function firstThat<T>(all: readonly T[], most: number, fits: (one: T) => boolean): T[] {
  const found: T[] = [];
  for (const one of all) {
    if (found.length >= most) break;
    if (fits(one)) found.push(one);
  }
  return found;
}
