import { quadraticOut } from '../scene/easing';
import type { Running } from '../scene/frame-clock';
import type { Container } from '../scene/nodes';
import type { ActionInfoConfig, VisualizationsHost } from './visualization.model';

/**
 * Lets words appear over the pitch. Beside the ball they come at once; in the middle they come later, and glide to
 * their place from `way` pixels below it.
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
