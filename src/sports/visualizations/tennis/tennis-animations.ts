/*
 * Draws the tinted half of the court and the three chevrons that light up across it in a wave. The
 * scene's action table asks for `arrowRed` and `fieldPoint` by name, so a renaming must be made
 * there too.
 */
import type { SkeletonData } from '../scene/skeleton';
import { RED, WHITE } from '../shared/icon-drawings';
import { bothSides, chevron, onPitch, wave } from '../shared/pitch-drawings';

/** The half of the tennis court in which the home side's shots land. */
const OTHER_HALF = 'M329 30H521L566 156H329Z';

export const tennisAnimations: SkeletonData = {
  slots: ['arrowRed'],
  attachments: {
    arrowRed: onPitch(
      { x: 331.5, y: 113.5 },
      { path: OTHER_HALF, fill: RED, alpha: 0.35 },
      chevron('one', 'M354 60H366L390 91L368 128H356L378 91Z', WHITE),
      chevron('two', 'M392 60H404L430 91L410 128H398L418 91Z', WHITE),
      chevron('three', 'M430 60H442L470 91L452 128H440L458 91Z', WHITE),
    ),
  },
  animations: bothSides('fieldPoint', wave(['one', 'two', 'three'], 1200)),
};
