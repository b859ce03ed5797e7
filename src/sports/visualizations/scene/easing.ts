/** Converts the share of the time that has passed into the share of the movement that is done. Both go from 0 to 1. */
export type Easing = (share: number) => number;

export const linear: Easing = (t) => t;
export const quadraticIn: Easing = (t) => t * t;
export const quadraticOut: Easing = (t) => t * (2 - t);
export const sineIn: Easing = (t) => 1 - Math.cos((t * Math.PI) / 2);
export const sineOut: Easing = (t) => Math.sin((t * Math.PI) / 2);
export const sineInOut: Easing = (t) => (1 - Math.cos(t * Math.PI)) / 2;

const OVERSHOOT = 1.70158;
/**
 * Moves backwards first: the result falls to about -0.1 at a share of 0.42 and then rises to 1.
 * Values animated with it leave their range for a moment.
 */
export const backIn: Easing = (t) => t * t * ((OVERSHOOT + 1) * t - OVERSHOOT);
export const backOut: Easing = (t) => 1 - backIn(1 - t);
export const backInOut: Easing = (t) => {
  const overshoot = OVERSHOOT * 1.525;
  // `half(1)` is 0.5 for any overshoot, so the two halves meet without a jump.
  const half = (u: number) => (u * u * ((overshoot + 1) * u - overshoot)) / 2;
  return t < 0.5 ? half(2 * t) : 1 - half(2 - 2 * t);
};

/**
 * Four parabolas, of which the first three end at 1. The second dips to 0.75, the third to 0.9375
 * and the last to 0.984375.
 */
export const bounceOut: Easing = (t) => {
  const bounce = (at: number, floor: number) => 7.5625 * at * at + floor;
  if (t < 1 / 2.75) return bounce(t, 0);
  if (t < 2 / 2.75) return bounce(t - 1.5 / 2.75, 0.75);
  if (t < 2.5 / 2.75) return bounce(t - 2.25 / 2.75, 0.9375);
  return bounce(t - 2.625 / 2.75, 0.984375);
};
