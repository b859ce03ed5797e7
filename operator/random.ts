/**
 * A seeded random generator (mulberry32) for numbers from 0 to below 1. The same seed always produces the same
 * sequence.
 */
export function seededRandom(seed: number): () => number {
  let state = Math.imul(seed ^ 0x9e3779b9, 0x85ebca6b) >>> 0;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4_294_967_296;
  };
}

export const pick = <T>(random: () => number, items: readonly T[]): T => items[Math.floor(random() * items.length)]!;

/** A random number with a roughly normal distribution: mean 0, standard deviation 1. */
export const spread = (random: () => number): number => (random() + random() + random() + random() - 2) * Math.sqrt(3);
