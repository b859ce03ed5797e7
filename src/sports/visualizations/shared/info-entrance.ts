import { quadraticOut } from '../scene/easing';
import type { Running } from '../scene/frame-clock';
import type { Container } from '../scene/nodes';
import type { ActionInfoConfig, VisualizationsHost } from './visualization.model';

/**
 * Makes text appear over the pitch. Text beside the ball appears immediately. Text in the middle of the pitch appears
 * later, and slides to its place from `way` pixels below.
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
