import type { Animation, Key, Part } from '../scene/skeleton';

/** Moves the parts of a drawing so that `middle`, the middle of the pitch, becomes the point (0, 0). */
export const onPitch = (middle: { x: number; y: number }, ...parts: readonly Part[]): readonly Part[] => [
  { x: -middle.x, y: -middle.y, parts },
];

/** Returns an animation for each side. The away side's animation is a mirrored copy. */
export const bothSides = (name: string, animation: Animation): Readonly<Record<string, Animation>> => ({
  [`${name}_left`]: animation,
  [`${name}_right`]: { ...animation, isMirrored: true },
});

/** Animation in which parts of a drawing light up one after the other, in the direction of play. */
export const wave = (names: readonly string[], duration: number): Animation => ({
  duration,
  tracks: Object.fromEntries(
    names.map((name, i) => {
      const peak = (duration * (i + 1)) / (names.length + 2);
      const alpha: readonly Key[] = [
        [0, 0.25],
        [peak - duration / (names.length + 2), 0.25],
        [peak, 1],
        [Math.min(duration, peak + duration / 3), 0.25],
        [duration, 0.25],
      ];
      return [name, { alpha }];
    }),
  ),
});

export const chevron = (name: string, path: string, fill: string): Part => ({ name, path, fill });
