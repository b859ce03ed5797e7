/*
 * Describes the small animated icons for volleyball events: a server for an ace, a spiker at the
 * net for a point, and the shared break and timeout icons. A figure's keyframe begins with its
 * time and lists only the values that change, while a ball's keyframe gives time, x and y.
 */
import type { Part, SkeletonData } from '../scene/skeleton';
import { ball, breakIcon, figure, GOLD, GREEN, GREY, icon, pulse, still, timeoutIcon, WHITE } from '../shared/icon-drawings'; // prettier-ignore

const NET: Part = {
  parts: [
    { path: 'M60 82V26', stroke: GREY, width: 4 },
    { path: 'M60 28V52', stroke: WHITE, width: 6 },
  ],
};

/**
 * The pulsing spot marks where the ball lands: in the ace it reaches (86, 80) at 1150 and then
 * bounces to (104, 66). Figures and balls end at 1800, the length of the icon. `satisfies` checks
 * the entries but keeps their exact names, from which the scene derives its icon type.
 */
export const volleyballIcons = {
  videoIconAce: icon(
    1800,
    figure(
      'server',
      [
        [0, { x: 28, y: 60, frontArm: 80, frontElbow: 20, backArm: -30 }],
        [500, { frontArm: 150, backArm: -150, backElbow: -20, lean: -10 }],
        [750, { y: 56, frontArm: 20, backArm: 150, backElbow: 0, lean: 10 }],
        [1200, { y: 60, backArm: 40 }],
        [1800, { frontArm: 80, backArm: -30, lean: 0 }],
      ],
      { scale: 0.8 },
    ),
    ball('ball', [[0, 42, 44], [450, 44, 14], [720, 44, 22], [1150, 86, 80], [1300, 104, 66], [1800, 104, 66]], 6),
    pulse('spot', 86, 80, GOLD, 1800, 14),
  ),
  videoIconPoint: icon(
    1800,
    still(NET),
    figure(
      'spiker',
      [
        [0, { x: 30, y: 60, frontArm: 20, backArm: -30 }],
        [600, { x: 38, y: 44, frontArm: 120, backArm: -160, backElbow: -20, lean: -12, frontKnee: -40, backKnee: -60 }],
        [800, { x: 40, y: 44, frontArm: 10, backArm: 120, backElbow: 0, lean: 12 }],
        [1150, { x: 42, y: 60, frontKnee: -4, backKnee: -4, lean: 0 }],
        [1800, { x: 30, frontArm: 20, backArm: -30 }],
      ],
      { scale: 0.8 },
    ),
    ball('ball', [[0, 54, 40], [500, 54, 14], [760, 54, 20], [1100, 86, 78], [1400, 106, 60], [1800, 106, 60]], 6),
    pulse('spot', 86, 80, GREEN, 1800, 14),
  ),
  videoIconPeriod: breakIcon,
  videoIconTimeout: timeoutIcon,
} satisfies Record<string, SkeletonData>; // prettier-ignore
