import type { SportName } from './sports';
import type { VisualizationScene } from './visualization-scene';

/** The code and drawings of a sport are loaded only when its animation is shown. */
export const scenes: Record<SportName, () => Promise<new () => VisualizationScene>> = {
  football: () => import('../football/football-visualization').then((one) => one.FootballVisualization),
  tennis: () => import('../tennis/tennis-visualization').then((one) => one.TennisVisualization),
  volleyball: () => import('../volleyball/volleyball-visualization').then((one) => one.VolleyballVisualization),
  basketball: () => import('../basketball/basketball-visualization').then((one) => one.BasketballVisualization),
};
