/** Looks at no more of them than it must: a match works its odds out when somebody asks. */
export function firstThat<T>(all: readonly T[], most: number, fits: (one: T) => boolean): T[] {
  const found: T[] = [];
  for (const one of all) {
    if (found.length >= most) break;
    if (fits(one)) found.push(one);
  }
  return found;
}
