import type { Animation, Key, Part, SkeletonData } from '../scene/skeleton';

/*
 * Building blocks for the animated icons beside an event's name, such as players and balls. Each icon is drawn in a
 * square of 100 by 100 units. 6 units are cut off at each edge.
 */

/** The parts of a drawing, and their animation. */
export interface Piece {
  parts: readonly Part[];
  tracks: Animation['tracks'];
}

export const WHITE = '#FFFFFF';
export const GREY = '#97A0B8';
export const GOLD = '#FFC400';
export const RED = '#E5394F';
export const GREEN = '#3BC27A';

const BOARD: Part = { path: 'M0 0H100V100H0Z', fill: '#1E2742' };
const GROUND: Part = { path: 'M0 82H100V100H0Z', fill: '#10172B' };

export const icon = (duration: number, ...pieces: readonly Piece[]): SkeletonData => ({
  slots: ['icon'],
  attachments: { icon: [BOARD, GROUND, ...pieces.flatMap(({ parts }) => parts)] },
  animations: { loop: { duration, tracks: Object.assign({}, ...pieces.map(({ tracks }) => tracks)) } },
});

export const still = (...parts: readonly Part[]): Piece => ({ parts, tracks: {} });

export const moving = (part: Part & { name: string }, track: Animation['tracks'][string]): Piece => ({
  parts: [part],
  tracks: { [part.name]: track },
});

/**
 * The pose of a figure. Arms and legs have angles in degrees from hanging straight down, positive to the right. Elbows
 * and knees have angles relative to their arm or leg.
 */
export interface Pose {
  x?: number;
  /** Distance of the figure's hip from the upper edge of the drawing, which is 100 high. */
  y?: number;
  turn?: number;
  lean?: number;
  frontArm?: number;
  frontElbow?: number;
  backArm?: number;
  backElbow?: number;
  frontLeg?: number;
  frontKnee?: number;
  backLeg?: number;
  backKnee?: number;
}

const HIP = 54;

const STANDING: Required<Pose> = {
  x: 50,
  y: HIP,
  turn: 0,
  lean: 0,
  frontArm: 12,
  frontElbow: 10,
  backArm: -12,
  backElbow: 10,
  frontLeg: 8,
  frontKnee: -4,
  backLeg: -8,
  backKnee: -4,
};

const SHOULDER = -19;
const limb = (name: string, joint: string, color: string, at: Part, length: number, width: number, held: readonly Part[] = []): Part => ({
  name,
  ...at,
  path: `M0 0V${length}`,
  stroke: color,
  width,
  parts: [{ name: joint, y: length, path: `M0 0V${length}`, stroke: color, width: width - 0.5, parts: held }],
}); // prettier-ignore

interface Look {
  color?: string;
  scale?: number;
  /** Whether the figure faces left. */
  isTurned?: boolean;
  /**
   * What the figure holds in its front hand. The origin of the coordinates is the elbow, and the hand is 10 below it.
   */
  held?: readonly Part[];
}

/** A player who moves from pose to pose. Values that a pose omits stay as they were in the previous pose. */
export function figure(
  name: string,
  poses: readonly (readonly [time: number, pose: Pose])[],
  { color = WHITE, scale = 1, isTurned = false, held }: Look = {},
): Piece {
  let current = STANDING;
  const keys = {} as Record<keyof Pose, Key[]>;
  for (const [time, pose] of poses) {
    current = { ...current, ...pose };
    for (const joint of Object.keys(current) as (keyof Pose)[]) (keys[joint] ??= []).push([time, current[joint]]);
  }
  // In a pose, positive angles swing a hanging arm or leg to the right. On a canvas they turn it to the left, so the
  // angles are inverted.
  const turned = (joint: keyof Pose): Key[] => keys[joint].map(([time, angle]) => [time, -angle]);
  const id = (joint: string) => `${name} ${joint}`;
  const joints = ['frontArm', 'frontElbow', 'backArm', 'backElbow', 'frontLeg', 'frontKnee', 'backLeg', 'backKnee'];
  const arms = { y: SHOULDER };
  const body: Part = {
    name: id('body'),
    parts: [
      limb(id('backArm'), id('backElbow'), color, arms, 10, 5),
      { path: `M0 -2V${SHOULDER + 2}`, stroke: color, width: 10 },
      { path: 'M-6 -31A6 6 0 1 0 6 -31A6 6 0 1 0 -6 -31Z', fill: color },
    ],
  };
  const front: Part = {
    name: id('front'),
    parts: [limb(id('frontArm'), id('frontElbow'), color, arms, 10, 5, held)],
  };
  const lean = { rotation: keys.lean };
  return {
    parts: [
      {
        name,
        scaleX: isTurned ? -scale : scale,
        scaleY: scale,
        parts: [
          limb(id('backLeg'), id('backKnee'), color, {}, 14, 6.5),
          body,
          limb(id('frontLeg'), id('frontKnee'), color, {}, 14, 6.5),
          front,
        ],
      },
    ],
    tracks: {
      [name]: { x: keys.x, y: keys.y, rotation: keys.turn },
      [id('body')]: lean,
      [id('front')]: lean,
      ...Object.fromEntries(joints.map((joint) => [id(joint), { rotation: turned(joint as keyof Pose) }])),
    },
  };
}

const ring = (radius: number): string =>
  `M${-radius} 0A${radius} ${radius} 0 1 0 ${radius} 0A${radius} ${radius} 0 1 0 ${-radius} 0Z`;

/** A moving ball. `way` contains the time, x and y of each point that the ball passes. */
export function ball(name: string, way: readonly (readonly [time: number, x: number, y: number])[], radius = 5): Piece {
  const track = { x: way.map(([time, x]): Key => [time, x]), y: way.map(([time, , y]): Key => [time, y]) };
  return moving({ name, path: ring(radius), fill: GOLD }, track);
}

/** A ring that repeatedly grows from a point, to draw attention to it. */
export function pulse(name: string, x: number, y: number, color: string, duration: number, radius = 14): Piece {
  const grow: Key[] = [[0, 0.3], [duration, 1]]; // prettier-ignore
  const fade: Key[] = [[0, 1], [duration, 0]]; // prettier-ignore
  return moving(
    { name, x, y, path: ring(radius), stroke: color, width: 3 },
    { scaleX: grow, scaleY: grow, alpha: fade },
  );
}

export const goal = (left: number, right: number, top: number): Piece => {
  const net: string[] = [];
  for (let x = left + 9; x < right - 3; x += 9) net.push(`M${x} ${top}V82`);
  for (let y = top + 9; y < 80; y += 9) net.push(`M${left} ${y}H${right}`);
  return still(
    { path: net.join(''), stroke: GREY, width: 0.8, alpha: 0.6 },
    { path: `M${left} 82V${top}H${right}V82`, stroke: WHITE, width: 4 },
  );
};

/** Icon for a break: a clock with a moving hand. */
export const breakIcon: SkeletonData = icon(
  2400,
  still(
    { x: 50, y: 50, path: ring(27), fill: '#10172B', stroke: WHITE, width: 5 },
    { path: 'M50 29V33M50 67V71M29 50H33M67 50H71', stroke: GREY, width: 3 },
    { path: 'M50 50H61', stroke: WHITE, width: 4.5 },
  ),
  moving({ name: 'hand', x: 50, y: 50, path: 'M0 0V-18', stroke: GOLD, width: 4 }, { rotation: [[0, 0], [1200, 180], [2400, 360]] }),
  still({ x: 50, y: 50, path: ring(3.5), fill: GOLD }),
); // prettier-ignore

/** Icon for a timeout: two hands that form a T. */
export const timeoutIcon: SkeletonData = icon(
  1400,
  still({ path: 'M26 34H74', stroke: WHITE, width: 11 }),
  moving(
    { name: 'hand', x: 50, path: 'M0 0V26', stroke: GOLD, width: 11 },
    { y: [[0, 56], [500, 45], [900, 45], [1400, 56]] },
  ),
); // prettier-ignore
