/*
 * Holds the drawings and timelines that show football events on the pitch. A drawing sits in a
 * slot, and a timeline moves the parts whose names it lists, so a renamed part must be renamed in
 * its tracks too. Shots on and off target share one drawing: `shot(1)` shows the ring and hides
 * the cross, and `shot(0)` does the reverse. Events that look alike for both teams are registered
 * through `bothSides`, while corners and throw-ins have an entry for each side and number.
 */
import type { Part, SkeletonData } from '../scene/skeleton';
import { ball, figure, GOLD, WHITE } from '../shared/icon-drawings';
import { bothSides, chevron, onPitch, wave } from '../shared/pitch-drawings';

/**
 * Throw-in places are given relative to this point. The offset (-124, 78.5) stands for (207.5,
 * 190) on the pitch, and (-88, -110.5) for (243.5, 1). Their y values, 190 and 1, are the
 * touchlines to which the football gameplay brings the ball, so a change here shifts the arrows
 * away from it.
 */
const MIDDLE = { x: 331.5, y: 111.5 };
/**
 * Marks the front of a dangerous attack, the offside area and its line, and the cross of a shot
 * off target.
 */
const DANGER = '#FF8A4C';
/**
 * Wraps drawings whose paths are written in pitch coordinates. The throw-in arrow is the
 * exception: it is drawn around its own origin, because its timeline supplies the place and the
 * rotation.
 */
const pitch = (...parts: readonly Part[]) => onPitch(MIDDLE, ...parts);

/**
 * Highlights the part of the pitch that the attacking side has crossed, up to the ball. The colour of the front edge
 * shows how close the goal is.
 */
const territory = (all: string, front: string, fill: string, alpha: number): Part => ({
  parts: [
    { path: all, fill: WHITE, alpha: 0.13 },
    { path: front, fill, alpha },
  ],
});

/**
 * Draws the waves at a corner flag and an arrow that shows the way of the ball. Only the waves get
 * a name, since they are the part that `cornerWaves` animates; the arrow's line and head stay
 * still.
 */
const corner = (waves: string, way: string, head: string) =>
  pitch(
    { name: 'corner', path: waves, stroke: GOLD, width: 3 },
    { path: way, stroke: WHITE, width: 3, alpha: 0.9 },
    { path: head, fill: WHITE, alpha: 0.9 },
  );
/**
 * This is number 1. It fits `CORNER_POSITION` in the football gameplay, where '1' lies at y 187
 * and '2' at y 11. The numbers have to agree, or the waves would appear at one corner while the
 * ball rolls to the other.
 */
const lowerCorner = corner(
  'M568 187L567 174L573 164L582 159L601 156M529 182L529 167L540 148L564 137L584 134',
  'M603 178Q545 150 528 112',
  'M524 100L537 111L523 117Z',
);
/**
 * The pitch is drawn in perspective, so the far corner has its own, flatter paths and is no mirror
 * image of the lower one. Mirroring is used between the left and right ends, where the shapes do
 * match.
 */
const upperCorner = corner(
  'M538 28L521 26L507 21L497 14L496 11M540 42L512 38L488 29L477 22L470 13',
  'M526 17Q505 35 511 57',
  'M514 69L504 57L518 54Z',
);
/**
 * Holds the timing without a direction, so that the entries for the left end can spread it and add
 * `isMirrored`. The waves fade in faster than they fade out, 500 ms against 700 ms, and end at the
 * opacity of 0.2 with which they began.
 */
const cornerWaves = { duration: 1200, tracks: { corner: { alpha: [[0, 0.2], [500, 1], [1200, 0.2]] } } } as const; // prettier-ignore

const keeper = figure(
  'keeper',
  [
    [0, { x: 84, y: 86, frontArm: 50, backArm: -50 }],
    [600, { x: 84, y: 86 }],
    [950, { x: 88, y: 80, turn: 50, frontArm: 165, frontElbow: 5, backArm: 155, backElbow: 5, frontLeg: 18, backLeg: -25 }],
    [1700, { x: 96, y: 84, turn: 12, frontArm: 90, backArm: 80, frontLeg: 8, backLeg: -8 }],
    [2000, { turn: 0 }],
  ],
  { scale: 0.75 },
); // prettier-ignore
const caught = ball('caught', [[0, 100, 65], [600, 100, 65], [950, 112, 60], [1700, 110, 73], [2000, 109, 77]], 4.5); // prettier-ignore

const throwArrow: readonly Part[] = [
  { name: 'throw', parts: [{ name: 'throw arrow', path: 'M0 -12V-34M-9 -27L0 -37L9 -27', stroke: GOLD, width: 5 }] },
];
/**
 * The arrow that marks a throw-in. `x` and `y` are the ball's place on the touchline, relative to the middle of the
 * drawing.
 */
const throwIn = (x: number, y: number, rotation: number) => ({
  duration: 1000,
  tracks: {
    throw: { x: [[0, x]], y: [[0, y]], rotation: [[0, rotation]] },
    'throw arrow': { y: [[0, 4], [500, -4], [1000, 4]], alpha: [[0, 0.6], [500, 1], [1000, 0.6]] },
  },
}) as const; // prettier-ignore

const shot = (on: number) =>
  ({
    duration: 900,
    tracks: {
      target: {
        scaleX: [[0, 0.5], [900, 1.15]],
        scaleY: [[0, 0.5], [900, 1.15]],
        alpha: [[0, 1], [900, 0]],
      },
      hit: { alpha: [[0, on]] },
      miss: { alpha: [[0, 1 - on]] },
    },
  }) as const; // prettier-ignore
const RING = 'M-20 0A20 20 0 1 0 20 0A20 20 0 1 0 -20 0Z';

/** The animated drawings that show events on the football pitch. */
export const footballAnimations: SkeletonData = {
  slots: [
    'ballSafe',
    'attack',
    'dangerousAttack',
    'offside',
    'penaltyArrow',
    'shotsTarget',
    'throwIn',
    'corner_left_1',
    'corner_left_2',
    'corner_right_1',
    'corner_right_2',
    'goalKeeperSave',
  ],
  attachments: {
    ballSafe: pitch(
      territory('M130 11L297.6 11L319.6 83.6L285.9 187L47 187Z', '', WHITE, 0),
      chevron('one', 'M273.1 59.7L281.6 59.7L301.7 83.6L276.8 110L267.4 110L292.8 83.6Z', WHITE),
      chevron('two', 'M298.6 59.7L307.1 59.7L328.6 83.6L305.2 110L295.7 110L319.6 83.6Z', WHITE),
      chevron('three', 'M324.2 59.7L332.7 59.7L355.4 83.6L333.5 110L324 110L346.5 83.6Z', WHITE),
    ),
    attack: pitch(
      territory('M130 11L389 11L436 83.6L416.1 187L47 187Z', 'M330 11L389 11L436 83.6L416.1 187L332 187Z', GOLD, 0.4),
      chevron('one', 'M340.5 38.1L352.6 38.1L386.8 83.6L358.9 139.5L343.9 139.5L373.4 83.6Z', WHITE),
      chevron('two', 'M366.8 38.1L379 38.1L415.9 83.6L391.4 139.5L376.4 139.5L402.5 83.6Z', WHITE),
      chevron('three', 'M393.2 38.1L405.4 38.1L445 83.6L423.8 139.5L408.8 139.5L431.6 83.6Z', WHITE),
    ),
    dangerousAttack: pitch(
      territory('M130 11L465.2 11L530.1 83.6L524.7 187L47 187Z', 'M396.7 11L465.2 11L530.1 83.6L524.7 187L427 187Z', DANGER, 0.65),
      chevron('one', 'M405.4 38.1L417.6 38.1L462.9 83.6L438.8 139.5L423.8 139.5L449.5 83.6Z', WHITE),
      chevron('two', 'M437.9 38.1L450 38.1L498.7 83.6L478.7 139.5L463.7 139.5L485.3 83.6Z', WHITE),
      chevron('three', 'M470.3 38.1L482.5 38.1L534.5 83.6L518.7 139.5L503.7 139.5L521.1 83.6Z', WHITE),
    ),
    offside: pitch(
      { path: 'M465.2 11L530 11L617 187L524.7 187Z', fill: DANGER, alpha: 0.3 },
      { name: 'line', path: 'M465.2 11L524.7 187', stroke: DANGER, width: 4 },
    ),
    penaltyArrow: pitch(
      { path: 'M476.3 37.8L543.2 37.8L593.8 140L511.3 140Z', fill: GOLD, alpha: 0.25 },
      { name: 'arrow', path: 'M530 83H552M545 75L555 83L545 91', stroke: GOLD, width: 5 },
    ),
    shotsTarget: pitch(
      { name: 'hit', x: 562, y: 72, parts: [{ name: 'target', path: RING, stroke: '#7FF0B4', width: 4 }] },
      {
        name: 'miss',
        x: 590,
        y: 62,
        parts: [{ path: 'M-11 -11L11 11M11 -11L-11 11', stroke: DANGER, width: 5 }],
      },
    ),
    throwIn: throwArrow,
    corner_left_1: lowerCorner,
    corner_left_2: upperCorner,
    corner_right_1: lowerCorner,
    corner_right_2: upperCorner,
    goalKeeperSave: pitch(...keeper.parts, ...caught.parts),
  },
  animations: {
    ...bothSides('ballSafe', wave(['one', 'two', 'three'], 2400)),
    ...bothSides('attack', wave(['one', 'two', 'three'], 1600)),
    ...bothSides('dangerousAttack', wave(['one', 'two', 'three'], 1000)),
    ...bothSides('offside', { duration: 1000, tracks: { line: { alpha: [[0, 0.4], [500, 1], [1000, 0.4]] } } }),
    ...bothSides('penalty', { duration: 900, tracks: { arrow: { x: [[0, -4], [450, 4], [900, -4]] } } }),
    ...bothSides('shotsOnTarget', shot(1)),
    ...bothSides('shotsOffTarget', shot(0)),
    ...bothSides('goalKeeperSave', { duration: 2000, tracks: { ...keeper.tracks, ...caught.tracks } }),
    // Corners are drawn at the right end of the pitch, and mirrored for the left end.
    corner_right_1: cornerWaves,
    corner_right_2: cornerWaves,
    corner_left_1: { ...cornerWaves, isMirrored: true },
    corner_left_2: { ...cornerWaves, isMirrored: true },
    throwIn_left_1: throwIn(-124, 78.5, 0),
    throwIn_right_1: throwIn(-124, 78.5, 0),
    throwIn_left_2: throwIn(-88, -110.5, 180),
    throwIn_right_2: throwIn(-88, -110.5, 180),
  },
}; // prettier-ignore
