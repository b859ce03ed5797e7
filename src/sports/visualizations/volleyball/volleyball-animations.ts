/*
 * Draws the highlight for a won rally: a translucent red half of the court with three white
 * chevrons on it. `wave` runs through the chevrons in the listed order over 1200, and `bothSides`
 * turns that into animations for either side.
 */
import type { SkeletonData } from '../scene/skeleton';
import { RED, WHITE } from '../shared/icon-drawings';
import { bothSides, chevron, onPitch, wave } from '../shared/pitch-drawings';

/** The half of the volleyball court in which the home side's shots land. */
const OTHER_HALF = 'M329 74H531L616 247H329Z';

export const volleyballAnimations: SkeletonData = {
  slots: ['arrowRed'],
  attachments: {
    arrowRed: onPitch(
      { x: 331.5, y: 144 },
      { path: OTHER_HALF, fill: RED, alpha: 0.36 },
      chevron('one', 'M360 116H374L404 158L378 208H364L390 158Z', WHITE),
      chevron('two', 'M404 116H418L450 158L426 208H412L436 158Z', WHITE),
      chevron('three', 'M448 116H462L496 158L474 208H460L482 158Z', WHITE),
    ),
  },
  animations: bothSides('point', wave(['one', 'two', 'three'], 1200)),
};
