import type { SportLayout } from './visualization.model';

/**
 * The sports that have a match animation, by the label of their sports group. In a separate file, so that importing it
 * doesn't load the animations.
 */
export const sports = {
  football: { height: 223, marginTop: 0, watermarkMarginTop: -20, centralInfoMarginTop: 0 },
  tennis: { height: 227, marginTop: 18, watermarkMarginTop: -30, centralInfoMarginTop: -10 },
  volleyball: { height: 288, marginTop: 0, watermarkMarginTop: 10, centralInfoMarginTop: 17 },
  basketball: { height: 261, marginTop: 0, watermarkMarginTop: 0, centralInfoMarginTop: 10 },
} satisfies Record<string, SportLayout>;

export type SportName = keyof typeof sports;

export const hasScene = (label: string | undefined): label is SportName =>
  label !== undefined && Object.hasOwn(sports, label);

export const pictureSize = (sport: SportName) => ({
  width: 663,
  height: sports[sport].height + sports[sport].marginTop,
});
