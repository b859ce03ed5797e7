/*
 * Builds the animated icons for basketball events from stick figures, a hoop, digits and a ball.
 * Times are in milliseconds, and the timelines within an icon have to stay in step. In the scoring
 * icons, for example, the ball passes the rim at 700 ms, and the digit then swells to 1.2 at 900
 * ms. The keys of the exported object serve as icon names elsewhere, and `satisfies` checks the
 * values while keeping those keys as literal types.
 */
import type { Part, SkeletonData } from '../scene/skeleton';
import { ball, breakIcon, figure, GREEN, GREY, icon, moving, RED, still, timeoutIcon, WHITE } from '../shared/icon-drawings'; // prettier-ignore

const HOOP: Part = {
  parts: [
    { path: 'M88 12V44', stroke: WHITE, width: 5 },
    { path: 'M64 40L68 56M72 40L73 57M80 40L76 56M65 47H79', stroke: GREY, width: 1.5 },
    { path: 'M62 40H86', stroke: RED, width: 4 },
  ],
};

/**
 * The outlines are drawn around their own origin, from about -17 to 17 in height. This lets a
 * digit grow in place when its scale changes; an outline drawn elsewhere would drift away while
 * growing.
 */
const DIGITS = {
  one: 'M-7 -10L2 -17V17',
  two: 'M-10 -8Q-10 -17 0 -17Q10 -17 10 -8Q10 -1 -10 16H11',
  three: 'M-10 -13Q-5 -17 0 -17Q9 -17 9 -9Q9 -1 0 -1Q11 -1 11 8Q11 17 0 17Q-7 17 -11 12',
};

/**
 * Shared by the scored and the missed free throw, so a change of its timing affects both. The arms
 * are stretched at 500 ms, while the ball is on its way from y 20 at 400 ms to y 8 at 700 ms. The
 * last key repeats the first pose, and its time equals the 1800 ms of both icons.
 */
const shooter = figure(
  'shooter',
  [
    [0, { x: 24, y: 62, frontArm: 90, frontElbow: 50, backArm: 80, backElbow: 50, frontLeg: 20, frontKnee: -40, backLeg: 10, backKnee: -40 }],
    [500, { y: 58, frontArm: 150, frontElbow: 10, backArm: 140, backElbow: 10, frontLeg: 4, frontKnee: 0, backLeg: -4, backKnee: 0 }],
    [1200, { frontArm: 140 }],
    [1800, { y: 62, frontArm: 90, frontElbow: 50, backArm: 80, backElbow: 50, frontLeg: 20, frontKnee: -40, backLeg: 10, backKnee: -40 }],
  ],
  { scale: 0.8 },
); // prettier-ignore

const points = (digit: keyof typeof DIGITS): SkeletonData =>
  icon(
    1600,
    still(HOOP, { x: 20, y: 58, path: 'M-8 0H8M0 -8V8', stroke: GREEN, width: 5 }),
    moving(
      { name: 'digit', x: 44, y: 58, path: DIGITS[digit], stroke: WHITE, width: 7 },
      { scaleX: [[0, 1], [700, 1], [900, 1.2], [1200, 1], [1600, 1]], scaleY: [[0, 1], [700, 1], [900, 1.2], [1200, 1], [1600, 1]] },
    ),
    ball('ball', [[0, 30, 8], [400, 72, 16], [700, 74, 42], [1000, 74, 76], [1600, 74, 76]], 6.5),
  ); // prettier-ignore

export const basketballIcons = {
  videoIconFoul: icon(
    1600,
    figure(
      'player',
      [
        [0, { x: 30, y: 60, frontArm: 70, backArm: 60 }],
        [500, { x: 44, lean: 12, frontArm: 95, backArm: 85 }],
        [1000, { x: 44 }],
        [1600, { x: 30, lean: 0, frontArm: 70, backArm: 60 }],
      ],
      { scale: 0.8 },
    ),
    figure(
      'pushed',
      [
        [0, { x: 66, y: 60 }],
        [500, { x: 66 }],
        [750, { x: 72, lean: 28, frontArm: 80, backArm: -80 }],
        [1600, { x: 66, lean: 0, frontArm: 12, backArm: -12 }],
      ],
      { color: GREY, scale: 0.8 },
    ),
  ),
  videoIconFreeThrow: icon(
    1800,
    still(HOOP),
    shooter,
    ball('ball', [[0, 40, 38], [400, 40, 20], [700, 60, 8], [1000, 74, 40], [1300, 74, 77], [1800, 74, 77]], 6),
  ),
  videoIconMissedFreeThrow: icon(
    1800,
    still(HOOP),
    shooter,
    ball('ball', [[0, 40, 38], [400, 40, 20], [700, 54, 8], [950, 64, 33], [1300, 48, 60], [1500, 44, 77], [1800, 44, 77]], 6),
  ),
  videoIconOnePoint: points('one'),
  videoIconTwoPoints: points('two'),
  videoIconThreePoints: points('three'),
  videoIconPeriod: breakIcon,
  videoIconTimeout: timeoutIcon,
} satisfies Record<string, SkeletonData>; // prettier-ignore
