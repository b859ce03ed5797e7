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
} satisfies Record<string, Sport>;

export type SportName = keyof typeof sports;

export const hasScene = (label: string | undefined): label is SportName =>
  label !== undefined && Object.hasOwn(sports, label);
