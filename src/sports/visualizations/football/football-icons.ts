/*
 * Builds the animated drawings for football events from parts whose keyframes pair a time in
 * milliseconds with the values reached then. Local helpers make the figures and signs that recur
 * or differ only in colour or direction, and imported ones turn keyframes into parts and parts
 * into a drawing. All drawings are created once, when the module loads, and the visualization
 * registers them under their keys. The parts of an icon don't know each other: a ball and the
 * player who kicks it match only because their times and positions agree.
 */
import type { Part, SkeletonData } from '../scene/skeleton';
import { ball, breakIcon, figure, goal, GOLD, GREEN, GREY, icon, moving, type Pose, pulse, RED, still, WHITE } from '../shared/icon-drawings'; // prettier-ignore

const BACKSWING: Pose = { lean: 8, frontLeg: -55, frontKnee: -60, frontArm: 50, backArm: -50, backLeg: 8 };
/**
 * `kicker` uses this pose at both 750 and 1100 ms, so the leg stays up in between. The balls of
 * the kick-off, corner and goal kick leave their place at 700 ms, 50 ms before the pose is
 * reached. If the kick moves in time, those three balls must move with it.
 */
const KICK: Pose = { lean: -12, frontLeg: 65, frontKnee: -5, frontArm: -50, backArm: 55, backLeg: -14 };

/** A player who runs up and kicks at 700 ms. */
const kicker = (x: number, more: Pose = {}) =>
  figure('kicker', [
    [0, { x: x - 12, ...more }],
    [450, { x, ...BACKSWING }],
    [750, { ...KICK }],
    [1100, { ...KICK }],
    [1500, { lean: 0, frontLeg: 8, frontKnee: -4, backLeg: -8, frontArm: 12, backArm: -12 }],
  ]);

/**
 * The outline runs from -2 to 14, and `x: -6` shifts it to -8 to 8, so the card is centred
 * sideways on its origin. It begins 8 below that origin.
 */
const card = (color: string): readonly Part[] => [
  { x: -6, y: 8, path: 'M-2 0H14V22H-2Z', fill: color, stroke: WHITE, width: 1.5 },
];
/**
 * The yellow and the red card differ only in `color`. The arm is up from 500 to 1500 ms and still
 * rises slightly, from 140 to 145, so that the figure doesn't freeze. The last keyframe repeats
 * the arm values of the first, so the end matches the start.
 */
const referee = (color: string): SkeletonData =>
  icon(
    2000,
    figure(
      'referee',
      [
        [0, { x: 40, y: 60, frontArm: 30, frontElbow: 60 }],
        [500, { frontArm: 140, frontElbow: 8 }],
        [1500, { frontArm: 145, frontElbow: 6 }],
        [2000, { frontArm: 30, frontElbow: 60 }],
      ],
      { held: card(color), scale: 0.8 },
    ),
  );

/**
 * The path points up, and y grows downwards. Therefore `from > to` means upwards and needs no
 * rotation: 66 to 46 rises, while 36 to 56 sinks and is turned by 180 degrees. The arrow stops at
 * 900 ms and fades from 1400 ms. The end time of 1800 must equal the duration of the icon that
 * uses it.
 */
const arrow = (name: string, x: number, color: string, from: number, to: number) =>
  moving(
    { name, x, path: 'M0 20V-12M-10 -2L0 -13L10 -2', stroke: color, width: 7, rotation: from > to ? 0 : 180 },
    { y: [[0, from], [900, to], [1800, to]], alpha: [[0, 0.4], [300, 1], [1400, 1], [1800, 0.4]] },
  ); // prettier-ignore

const wall = (x: number) =>
  figure(`wall ${x}`, [[0, { x, y: 62, frontArm: 20, frontElbow: 30, backArm: 0 }]], { color: GREY, scale: 0.72 });

/**
 * `satisfies` checks the values but keeps the exact keys, so that `keyof typeof footballIcons` is
 * a list of names and not just `string`. In icons with a ball, the last ball keyframe lies at the
 * icon's duration, so change both together. Two successive keyframes with the same position hold
 * the ball there. In `videoIconShotBlocked`, the ball turns back at 550 ms, and the `stop` lines
 * appear between 520 and 600 ms to mark that moment.
 */
export const footballIcons = {
  videoIconKickOff: icon(
    1800,
    still({ path: 'M10 84A40 9 0 0 1 90 84', stroke: GREY, width: 2 }),
    kicker(38),
    ball('ball', [[0, 54, 77], [700, 54, 77], [1400, 108, 77], [1800, 108, 77]]),
  ),
  videoIconCorner: icon(
    1800,
    still({ path: 'M16 84V28', stroke: WHITE, width: 3.5 }, { path: 'M17 28L40 36L17 45Z', fill: RED }),
    kicker(44),
    ball('ball', [[0, 60, 77], [700, 60, 77], [1150, 82, 40], [1500, 104, 22], [1800, 104, 22]]),
  ),
  videoIconYellowCard: referee(GOLD),
  videoIconRedCard: referee(RED),
  videoIconOffside: icon(
    1800,
    figure(
      'assistant',
      [
        [0, { x: 44, frontArm: 20, frontElbow: 0 }],
        [450, { frontArm: 95, frontElbow: 0 }],
        [1400, { frontArm: 95, frontElbow: 0 }],
        [1800, { frontArm: 20, frontElbow: 0 }],
      ],
      { held: [{ path: 'M0 6V26', stroke: GREY, width: 2.5 }, { path: 'M1 12H17V26H1Z', fill: GOLD }] },
    ),
  ),
  videoIconPenalty: icon(
    1800,
    goal(14, 86, 24),
    figure('keeper', [[0, { x: 44, y: 60, frontArm: 75, backArm: -75 }], [900, { x: 56 }], [1800, { x: 44 }]], { color: GREY, scale: 0.75 }),
    still({ x: 50, y: 87, path: 'M-5.5 0A5.5 5.5 0 1 0 5.5 0A5.5 5.5 0 1 0 -5.5 0Z', fill: GOLD }),
    pulse('spot', 50, 87, GOLD, 1800, 16),
  ),
  videoIconThrowIn: icon(
    1800,
    figure('thrower', [
      [0, { x: 36, lean: -18, frontArm: 195, frontElbow: 35, backArm: 200, backElbow: 35 }],
      [600, { lean: -22, frontArm: 205, backArm: 210 }],
      [850, { lean: 16, frontArm: 120, frontElbow: 10, backArm: 125, backElbow: 10 }],
      [1300, { lean: 16 }],
      [1800, { lean: -18, frontArm: 195, frontElbow: 35, backArm: 200, backElbow: 35 }],
    ]),
    ball('ball', [[0, 25, 16], [600, 22, 18], [800, 50, 22], [1300, 106, 40], [1800, 106, 40]]),
  ),
  videoIconShotsOnTarget: icon(
    1500,
    goal(12, 88, 24),
    ball('ball', [[0, 30, 92], [600, 64, 46], [1500, 64, 46]], 6),
    pulse('hit', 64, 46, GREEN, 1500, 20),
  ),
  videoIconShotsOffTarget: icon(
    1500,
    goal(12, 72, 40),
    ball('ball', [[0, 26, 92], [700, 78, 22], [1000, 100, -8], [1500, 100, -8]], 6),
    moving({ name: 'miss', x: 80, y: 25, path: 'M-8 -8L8 8M8 -8L-8 8', stroke: RED, width: 5 }, { alpha: [[0, 0], [600, 0], [800, 1], [1500, 1]] }),
  ),
  videoIconGoalKick: icon(
    1800,
    still({ path: 'M12 84V36H4M12 60H4M12 48H4M12 72H4', stroke: GREY, width: 3 }),
    kicker(38),
    ball('ball', [[0, 54, 77], [700, 54, 77], [1100, 78, 30], [1500, 106, 12], [1800, 106, 12]]),
  ),
  videoIconFreeKick: icon(
    1800,
    ...[58, 70, 82].map(wall),
    ball('ball', [[0, 16, 80], [500, 16, 80], [1000, 58, 22], [1500, 104, 40], [1800, 104, 40]], 6),
    pulse('spot', 16, 80, GOLD, 1800, 13),
  ),
  videoIconGoal: icon(
    1600,
    goal(10, 90, 16),
    ball('ball', [[0, 74, 84], [1600, 74, 84]], 6),
    figure('scorer', [
      [0, { x: 44, y: 62, frontArm: 140, frontElbow: 10, backArm: -140, backElbow: -10, frontKnee: -20, backKnee: -20 }],
      [400, { y: 52, frontArm: 160, backArm: -160, frontLeg: 25, frontKnee: -60, backLeg: -15, backKnee: -50 }],
      [800, { y: 62, frontArm: 140, backArm: -140, frontLeg: 8, frontKnee: -20, backLeg: -8, backKnee: -20 }],
      [1200, { y: 52, frontArm: 160, backArm: -160, frontLeg: 25, frontKnee: -60, backLeg: -15, backKnee: -50 }],
      [1600, { y: 62, frontArm: 140, backArm: -140, frontLeg: 8, frontKnee: -20, backLeg: -8, backKnee: -20 }],
    ], { scale: 0.72 }),
  ),
  videoIconSubstitution: icon(1800, arrow('in', 34, GREEN, 66, 46), arrow('out', 66, RED, 36, 56)),
  videoIconGoalkeeperSave: icon(
    1800,
    goal(10, 90, 22),
    figure('keeper', [
      [0, { x: 34, y: 60, frontArm: 50, backArm: -50 }],
      [500, { x: 46, y: 52, turn: 62, frontArm: 165, frontElbow: 5, backArm: 155, backElbow: 5, frontLeg: 18, backLeg: -25 }],
      [1300, { x: 48, y: 54 }],
      [1800, { x: 34, y: 60, turn: 0, frontArm: 50, backArm: -50, frontLeg: 8, backLeg: -8 }],
    ], { scale: 0.85 }),
    ball('ball', [[0, 100, 96], [500, 83, 37], [1300, 83, 40], [1800, 83, 40]], 6),
  ),
  videoIconShotBlocked: icon(
    1600,
    figure('defender', [
      [0, { x: 62, frontArm: -35, backArm: 35 }],
      [500, { lean: -10, frontLeg: 8 }],
      [650, { lean: 8, frontLeg: -8 }],
      [1600, { lean: 0 }],
    ], { isTurned: true }),
    ball('ball', [[0, 4, 60], [550, 51, 46], [1100, 14, 78], [1600, -8, 78]], 6),
    moving({ name: 'stop', x: 46, y: 34, path: 'M0 0L-6 -8M-5 8L-14 6M3 -4L4 -13', stroke: GOLD, width: 3 }, { alpha: [[0, 0], [520, 0], [600, 1], [1000, 0], [1600, 0]] }),
  ),
  videoIconPeriod: breakIcon,
} satisfies Record<string, SkeletonData>; // prettier-ignore
