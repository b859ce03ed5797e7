/**
 * In ms: after this much work, the browser gets time for taps and rendering. Phones are several times slower than a
 * developer's machine.
 */
const SLICE = 6;

/** Processes many items without blocking the page: the browser gets time for taps and rendering in between. */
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
