/*
 * Builds the small animated pictures that accompany the texts of tennis events. Each entry of
 * `tennisIcons` combines moving or still parts over a common duration, and the key times of the
 * parts are in the same milliseconds as that duration. A change to an icon's length therefore
 * means changing its tracks as well. The scene registers the entries under their keys, and its
 * action table picks them by those keys.
 */
import type { Key, Part, SkeletonData } from '../scene/skeleton';
import { ball, breakIcon, figure, GOLD, GREEN, GREY, icon, moving, pulse, RED, still, timeoutIcon, WHITE } from '../shared/icon-drawings'; // prettier-ignore

const racket: readonly Part[] = [
  { path: 'M0 8V16', stroke: GREY, width: 3 },
  { path: 'M-6 23A6 8 0 1 0 6 23A6 8 0 1 0 -6 23Z', fill: '#10172B', stroke: GOLD, width: 2.5 },
];
/**
 * The side lines run from 40 apart at y 26 to 112 apart at y 100, so the court widens towards the
 * viewer. The top of the net is at y 46, and the ball paths below are drawn to fit it: on a let
 * serve the ball is at y 41 when it touches the tape.
 */
const COURT: readonly Part[] = [
  { path: 'M0 0H100V100H0Z', fill: '#2A5A95' },
  { path: 'M0 0H100V16H0Z', fill: '#1E2742' },
  { path: 'M30 26H70M30 26L-6 100M70 26L106 100M50 36V74M25 36H75M7 74H93', stroke: WHITE, width: 2, alpha: 0.75 },
  { path: 'M8 46H92V64H8Z', fill: '#10172B', alpha: 0.6 },
  { path: 'M8 46H92', stroke: WHITE, width: 5 },
  { path: 'M8 67V44M92 67V44', stroke: GREY, width: 4 },
]; // prettier-ignore

/**
 * A ball that comes nearer or flies away. Each entry of `way` is a time, and the ball's position and size at that time.
 */
const flight = (...way: readonly (readonly [time: number, x: number, y: number, size: number])[]) => {
  // One entry feeds two tracks: [450, 46, 56, 0.9] gives the size key [450, 0.9] here and the
  // position key [450, 46, 56] in the call that follows.
  const sizes = way.map(([time, , , size]): Key => [time, size]);
  // The name `ball` is also the key under which the position track is extended in the return
  // statement, so the two must stay equal.
  const { parts, tracks } = ball('ball', way.map(([time, x, y]) => [time, x, y]), 7);
  // Both scales share the same keys, which keeps the ball round while it grows or shrinks.
  return { parts, tracks: { ball: { ...tracks['ball'], scaleX: sizes, scaleY: sizes } } };
}; // prettier-ignore
const INTO_THE_NET = flight([0, 22, 96, 1.2], [450, 46, 56, 0.9], [750, 48, 70, 0.9], [1800, 52, 72, 0.9]);
/**
 * The second key with alpha 0 holds the cross invisible until `from`; without it, the cross would
 * fade in slowly from the start. With `from` at 500 it appears between 500 and 700 while shrinking
 * from 1.6 to its normal size, then stays until 1800. The end is fixed, so it suits icons of 1800
 * ms.
 */
const cross = (name: string, x: number, y: number, from: number) =>
  moving(
    { name, x, y, path: 'M-9 -9L9 9M9 -9L-9 9', stroke: RED, width: 6 },
    { alpha: [[0, 0], [from, 0], [from + 200, 1], [1800, 1]], scaleX: [[0, 1.6], [from, 1.6], [from + 200, 1]], scaleY: [[0, 1.6], [from, 1.6], [from + 200, 1]] },
  ); // prettier-ignore

const server = figure(
  'server',
  [
    [0, { x: 32, y: 60, frontArm: 60, frontElbow: 20, backArm: 150, backElbow: 0 }],
    [500, { frontArm: -120, frontElbow: -70, backArm: 165, lean: -12 }],
    [750, { frontArm: 150, frontElbow: 5, backArm: 40, lean: 10 }],
    [1200, { frontArm: 40, frontElbow: 10 }],
    [1800, { frontArm: 60, frontElbow: 20, backArm: 150, lean: 0 }],
  ],
  { scale: 0.8, held: racket },
);

/**
 * `satisfies` checks the drawings but keeps the literal keys, from which the scene derives its
 * type of icon names. Where a ball bounces, the pulse has the same coordinates as the ball's key:
 * in the ace, both are at (84, 80).
 */
export const tennisIcons = {
  videoIconAce: icon(
    1800,
    server,
    ball('ball', [[0, 42, 34], [450, 46, 12], [720, 50, 16], [1000, 84, 80], [1150, 104, 60], [1800, 104, 60]], 4),
    pulse('spot', 84, 80, GOLD, 1800, 14),
  ),
  videoIconPoint: icon(
    1800,
    still(...COURT),
    pulse('spot', 66, 82, GOLD, 1800, 16),
    flight([0, 40, 30, 0.6], [400, 48, 20, 0.75], [850, 66, 82, 1.1], [1250, 84, 48, 1.4], [1550, 112, 44, 1.6], [1800, 112, 44, 1.6]),
  ),
  videoIconServiceFault: icon(1800, still(...COURT), INTO_THE_NET, cross('fault', 50, 24, 500)),
  videoIconDoubleFaults: icon(
    1800,
    still(...COURT),
    INTO_THE_NET,
    cross('first', 34, 24, 300),
    cross('second', 66, 24, 700),
  ),
  videoIconLetServe: icon(
    1800,
    still(...COURT),
    flight([0, 20, 96, 1.2], [450, 48, 41, 0.9], [700, 56, 24, 0.75], [1000, 62, 37, 0.7], [1800, 66, 37, 0.7]),
    pulse('touch', 48, 44, GOLD, 1800, 18),
  ),
  videoIconChallenge: icon(
    1800,
    still({ path: 'M10 62H90', stroke: WHITE, width: 6 }, { path: 'M44 54A10 5 0 1 0 64 54A10 5 0 1 0 44 54Z', fill: GOLD }),
    moving(
      { name: 'glass', y: 46, path: 'M-16 0A16 16 0 1 0 16 0A16 16 0 1 0 -16 0ZM11 12L24 28', stroke: WHITE, width: 4.5 },
      { x: [[0, 36], [900, 58], [1800, 36]] },
    ),
  ),
  videoIconInjuryBreak: icon(
    1400,
    moving(
      { name: 'cross', x: 50, y: 48, path: 'M-9 -26H9V-9H26V9H9V26H-9V9H-26V-9H-9Z', fill: GREEN },
      { scaleX: [[0, 0.9], [700, 1.05], [1400, 0.9]], scaleY: [[0, 0.9], [700, 1.05], [1400, 0.9]] },
    ),
  ),
  videoIconRainDelay: icon(
    1200,
    ...[30, 46, 62].map((x, i) =>
      moving(
        { name: `drop ${i}`, x, path: 'M0 0L-4 10', stroke: '#A9B5FF', width: 4 },
        { y: [[0, 50 + i * 4], [1200, 84]], alpha: [[0, 1], [800, 1], [1200, 0]] },
      ),
    ),
    still({ path: 'M28 52A13 13 0 0 1 28 28A18 18 0 0 1 61 25A14 14 0 0 1 72 52Z', fill: WHITE }),
  ),
  videoIconRetired: icon(
    2000,
    figure(
      'player',
      [
        [0, { x: 34, y: 60, lean: 14, frontLeg: 25, backLeg: -25, frontArm: 4, frontElbow: 0 }],
        [500, { x: 44, frontLeg: -25, backLeg: 25 }],
        [1000, { x: 54, frontLeg: 25, backLeg: -25 }],
        [1500, { x: 64, frontLeg: -25, backLeg: 25 }],
        [2000, { x: 74, frontLeg: 25, backLeg: -25 }],
      ],
      { scale: 0.8, held: racket },
    ),
  ),
  videoIconPeriod: breakIcon,
  videoIconTimeout: timeoutIcon,
} satisfies Record<string, SkeletonData>; // prettier-ignore
