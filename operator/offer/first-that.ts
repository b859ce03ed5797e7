/** The first ones that fit, without a look at the rest: a match works its odds out as soon as somebody looks. */
export function firstThat<T>(all: readonly T[], most: number, fits: (one: T) => boolean): T[] {
  const found: T[] = [];
  for (const one of all) {
    if (found.length >= most) break;
    if (fits(one)) found.push(one);
  }
  return found;
}
