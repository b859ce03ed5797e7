import type { ActionConfig, ActionInfoConfig, ActionInfoText, BySide } from './visualization.model';

/**
 * Each sport has a table that defines how its events are shown. The functions in this file create the entries of these
 * tables.
 */
export const info = (yOffset?: number): ActionInfoText => ({ type: 'info', yOffset });
export const participant = (yOffset: number): ActionInfoText => ({ type: 'participant', yOffset });
export const score = (yOffset: number): ActionInfoText => ({ type: 'score', yOffset });

interface Icon {
  videoIcon?: string;
  videoIconUnturned?: boolean;
}
type Offset = readonly [x: number, y: number];

/** Text beside the event's place on the pitch. */
export const beside = (
  visibleTexts: readonly ActionInfoText[],
  [homeX, homeY]: Offset,
  icon: Icon = {},
  [awayX, awayY]: Offset = [-homeX, homeY],
): ActionInfoConfig => ({
  type: 'moving',
  visibleTexts,
  scale: 0.7,
  position: { left: { x: homeX, y: homeY }, right: { x: awayX, y: awayY } } satisfies BySide<object>,
  ...icon,
});

/** Text in the middle of the pitch. */
export const central = (visibleTexts: readonly ActionInfoText[], icon: Icon = {}): ActionInfoConfig => ({
  type: 'central',
  visibleTexts,
  scale: 0.9,
  ...icon,
});

/** An event that is shown as text, without a drawing on the pitch. */
export const onlyWords = (config: ActionInfoConfig): ActionConfig => ({ visibleSlots: [], info: config });
/** An event that is shown as text over a darkened pitch. */
export const onBackdrop = (config: ActionInfoConfig): ActionConfig => ({ ...onlyWords(config), bg: true });
