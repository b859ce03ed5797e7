/**
 * In ms: after so much work, taps and frames get their turn. Phones are several times slower than a developer's
 * machine.
 */
const SLICE = 6;

/** Does a long row of small work without holding up the page: taps and frames get their turn in between. */
export function inSlices<Item>(items: Iterable<Item>, work: (item: Item) => void, afterwards?: () => void): void {
  const row = items[Symbol.iterator]();
  const goOn = (): void => {
    const end = performance.now() + SLICE;
    for (let next = row.next(); !next.done; next = row.next()) {
      work(next.value);
      if (performance.now() < end) continue;
      setTimeout(goOn);
      return;
    }
    afterwards?.();
  };
  goOn();
}
