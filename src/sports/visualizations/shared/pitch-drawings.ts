import type { Animation, Key, Part } from '../scene/skeleton';

/**
 * Lets the parts of a drawing use the coordinates of the whole picture. The drawing's own coordinates begin in the
 * middle of the pitch.
 */
export const onPitch = (middle: { x: number; y: number }, ...parts: readonly Part[]): readonly Part[] => [
  { x: -middle.x, y: -middle.y, parts },
];

/** An animation for both sides: the away side's is the home side's in a mirror. */
export const bothSides = (name: string, animation: Animation): Readonly<Record<string, Animation>> => ({
  [`${name}_left`]: animation,
  [`${name}_right`]: { ...animation, isMirrored: true },
});

/** Parts of a drawing on the pitch that light up one after the other, the way that the play goes. */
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
