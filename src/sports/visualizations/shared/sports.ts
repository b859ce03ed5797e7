import type { SportLayout } from './visualization.model';
import type { VisualizationScene } from './visualization-scene';

interface Sport extends SportLayout {
  /** Each sport's code and drawings come when it is shown. */
  load(): Promise<new () => VisualizationScene>;
}

/** The sports that have a picture of their own, by the label of their group. */
export const sports = {
  football: {
    load: () => import('../football/football-visualization').then((one) => one.FootballVisualization),
    height: 223,
    marginTop: 0,
    watermarkMarginTop: -20,
    centralInfoMarginTop: 0,
  },
  tennis: {
    load: () => import('../tennis/tennis-visualization').then((one) => one.TennisVisualization),
    height: 227,
    marginTop: 18,
    watermarkMarginTop: -30,
    centralInfoMarginTop: -10,
  },
  volleyball: {
    load: () => import('../volleyball/volleyball-visualization').then((one) => one.VolleyballVisualization),
    height: 288,
    marginTop: 0,
    watermarkMarginTop: 10,
    centralInfoMarginTop: 17,
  },
  basketball: {
    load: () => import('../basketball/basketball-visualization').then((one) => one.BasketballVisualization),
    height: 261,
    marginTop: 0,
    watermarkMarginTop: 0,
    centralInfoMarginTop: 10,
  },
} satisfies Record<string, Sport>;

export type SportName = keyof typeof sports;

export const hasScene = (label: string | undefined): label is SportName =>
  label !== undefined && Object.hasOwn(sports, label);
