/**
 * Adds functions that the app and its libraries need but browsers of 2023 don't have. Tills and old phones get no newer
 * browsers.
 */
function fillIn<T extends object, K extends keyof T>(target: T, members: Pick<T, K> & ThisType<T>): void {
  for (const [name, value] of Object.entries(members))
    if (!(name in target)) Object.defineProperty(target, name, { value, configurable: true, writable: true });
}

fillIn(URL, {
  parse(address, base) {
    try {
      return new URL(address, base);
    } catch {
      return null;
    }
  },
  canParse: (address, base) => !!URL.parse(address, base),
});

fillIn(Array.prototype as unknown[], {
  toSorted(compare) {
    return [...this].sort(compare);
  },
  toReversed() {
    return [...this].reverse();
  },
  toSpliced(...change: [number, number, ...unknown[]]) {
    const copy = [...this];
    copy.splice(...change);
    return copy;
  },
  with(index, value) {
    const copy = [...this];
    copy[index < 0 ? copy.length + index : index] = value;
    return copy;
  },
});

fillIn(Element.prototype, {
  checkVisibility() {
    return this.getClientRects().length > 0;
  },
});
