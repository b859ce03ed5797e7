/** In ms: how long to work without a break. In the breaks, the browser handles taps and renders. */
const SLICE = 6;

/** Processes many items without blocking the page. */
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
