import { quadraticOut } from '../scene/easing';
import type { Running } from '../scene/frame-clock';
import type { Container } from '../scene/nodes';
import type { ActionInfoConfig, VisualizationsHost } from './visualization.model';

/**
 * Lets text appear over the pitch. Beside the ball it appears at once; in the middle it appears later, and glides to
 * its place from `way` pixels below.
 */
export function enter(
  words: Container,
  { clock }: VisualizationsHost,
  type: ActionInfoConfig['type'],
  way: number,
): Running {
  if (type === 'moving')
    return clock.animate(words, { alpha: 0 }, { alpha: 1 }, { duration: 200, easing: quadraticOut });
  const { y } = words;
  const timing = { duration: 500, delay: 1500, easing: quadraticOut };
  return clock.animate(words, { alpha: 0, y: y + way }, { alpha: 1, y }, timing);
}
