/*
 * Supplies the basketball court drawings and their timelines as plain data. A timeline finds the
 * shapes it moves by part name: the wave drives the chevrons `one`, `two` and `three`, and `glow`
 * drives `area`. The three scoring drawings share that part name, so one timeline serves them all.
 */
import type { Animation, Part, SkeletonData } from '../scene/skeleton';
import { GOLD, WHITE } from '../shared/icon-drawings';
import { bothSides, chevron, onPitch, wave } from '../shared/pitch-drawings';

const pitch = (...parts: readonly Part[]) => onPitch({ x: 331.5, y: 130.5 }, ...parts);
/** Highlights the part of the court from which a throw counts one, two or three points. Drawn for the home side. */
const area = (path: string) => pitch({ name: 'area', path, fill: GOLD, stroke: GOLD, width: 2 });
/**
 * The opacity climbs from 0.25 to 0.5 at 600 ms and is back at 0.25 at 1200 ms, so a repeated run
 * joins up without a jump.
 */
const glow: Animation = { duration: 1200, tracks: { area: { alpha: [[0, 0.25], [600, 0.5], [1200, 0.25]] } } }; // prettier-ignore

const INSIDE_ARC =
  'M549.5 53.9L503 53.9L484.7 57.5L468.2 63.3L454.2 71.2L443 81.2L435.2 93L431.3 106.4L431.7 121L436.7 136.5' +
  'L446.6 152.2L461.2 167.4L480.3 181.4L503.1 193.5L528.9 202.9L556 208.9L616.9 208.9';

/**
 * The arc outline is used twice: closed with `Z` as the two-point area, and as the inner edge of
 * the three-point area. There `slice(1)` cuts off its leading `M`, so that the preceding `L` draws
 * on to the arc instead of starting a new subpath.
 */
export const basketballAnimations: SkeletonData = {
  slots: ['attack', 'OnePointField', 'twoPointsField', 'threePointsField'],
  attachments: {
    attack: pitch(
      { path: 'M117 46L423.4 46L472.7 121L456.4 223L40 223Z', fill: WHITE, alpha: 0.16 },
      { path: 'M331.5 46L423.4 46L472.7 121L456.4 223L331.5 223Z', fill: GOLD, alpha: 0.35 },
      chevron('one', 'M347.7 73.5L360.6 73.5L395.1 121L366.5 178.1L350.9 178.1L380.9 121Z', WHITE),
      chevron('two', 'M380 73.5L393 73.5L430.4 121L405.3 178.1L389.8 178.1L416.2 121Z', WHITE),
      chevron('three', 'M412.4 73.5L425.3 73.5L465.7 121L444.2 178.1L428.6 178.1L451.5 121Z', WHITE),
    ),
    OnePointField: area('M469.4 94.1L566.9 94.1L591.6 150.8L483.8 150.8Z'),
    twoPointsField: area(`${INSIDE_ARC}Z`),
    threePointsField: area(`M331.5 46L546 46L${INSIDE_ARC.slice(1)}L623 223L331.5 223Z`),
  },
  animations: {
    ...bothSides('attack', wave(['one', 'two', 'three'], 1600)),
    ...bothSides('onePoint', glow),
    ...bothSides('twoPoints', glow),
    ...bothSides('threePoints', glow),
  },
};
