import type { Part, SkeletonData } from '../scene/skeleton';
import { ball, breakIcon, figure, GOLD, GREEN, GREY, icon, moving, pulse, RED, still, timeoutIcon, WHITE } from '../shared/icon-drawings'; // prettier-ignore

const racket: readonly Part[] = [
  { path: 'M0 8V16', stroke: GREY, width: 3 },
  { path: 'M-6 23A6 8 0 1 0 6 23A6 8 0 1 0 -6 23Z', fill: '#10172B', stroke: GOLD, width: 2.5 },
];
const NET: Part = { path: 'M50 82V50M46 50H54M50 56H50', stroke: WHITE, width: 4 };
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

export const tennisIcons = {
  videoIconAce: icon(
    1800,
    server,
    ball('ball', [[0, 42, 34], [450, 46, 12], [720, 50, 16], [1000, 84, 80], [1150, 104, 60], [1800, 104, 60]], 4),
    pulse('spot', 84, 80, GOLD, 1800, 14),
  ),
  videoIconPoint: icon(
    1800,
    still(NET),
    ball('ball', [[0, 8, 40], [500, 50, 26], [900, 78, 78], [1300, 100, 40], [1800, 110, 40]], 5),
    pulse('spot', 78, 80, GREEN, 1800, 14),
  ),
  videoIconServiceFault: icon(
    1800,
    still(NET),
    ball('ball', [[0, 8, 30], [500, 45, 60], [800, 38, 77], [1800, 34, 77]], 5),
    cross('fault', 72, 40, 500),
  ),
  videoIconDoubleFaults: icon(
    1800,
    still({ path: 'M10 70H90', stroke: WHITE, width: 3 }),
    ball('ball', [[0, 20, 20], [500, 50, 76], [800, 58, 72], [1800, 62, 76]], 5),
    cross('first', 36, 40, 300),
    cross('second', 64, 40, 800),
  ),
  videoIconLetServe: icon(
    1800,
    still(NET),
    ball('ball', [[0, 8, 34], [500, 46, 45], [700, 54, 38], [1000, 66, 78], [1800, 74, 78]], 5),
    pulse('touch', 50, 48, GOLD, 1800, 16),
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
