/**
 * Milliseconds for which a value without readers is kept. The next screen often needs the same values, for example when
 * a player opens a match from a list.
 */
const KEEP_TIME = 5000;

/** Values shared by key. Each value is created for its first reader and removed 5 s after its last reader has left. */
export class RefCountedCache<Key, Value> {
  private readonly entries = new Map<Key, { value: Value; readers: number }>();
  /**
   * The keys that have no reader any more, each with the time when its last reader left. The earliest time comes first.
   */
  private readonly left = new Map<Key, number>();
  private timer?: ReturnType<typeof setTimeout>;

  constructor(private readonly end: (value: Value) => void = () => undefined) {}

  get size(): number {
    return this.entries.size;
  }

  keys(): IterableIterator<Key> {
    return this.entries.keys();
  }

  *values(): IterableIterator<Value> {
    for (const { value } of this.entries.values()) yield value;
  }

  /** Returns the value without counting the caller as a reader. Undefined if there is no value. */
  peek(key: Key): Value | undefined {
    return this.entries.get(key)?.value;
  }

  take(key: Key, make: () => Value): Value {
    let entry = this.entries.get(key);
    if (!entry) this.entries.set(key, (entry = { value: make(), readers: 0 }));
    entry.readers++;
    this.left.delete(key);
    return entry.value;
  }

  release(key: Key): void {
    const entry = this.entries.get(key);
    if (!entry || --entry.readers) return;
    this.left.set(key, Date.now());
    this.timer ??= setTimeout(() => this.sweep(), KEEP_TIME);
  }

  private sweep(): void {
    this.timer = undefined;
    for (const [key, time] of this.left) {
      const rest = time + KEEP_TIME - Date.now();
      if (rest > 0) {
        this.timer = setTimeout(() => this.sweep(), rest);
        return;
      }
      const entry = this.entries.get(key);
      this.left.delete(key);
      this.entries.delete(key);
      if (entry) this.end(entry.value);
    }
  }
}
