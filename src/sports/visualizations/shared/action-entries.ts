import type { ActionConfig, ActionInfoConfig, ActionInfoText, BySide } from './visualization.model';

/** Each sport's table of actions is made of the functions below. The first three stand for texts over the pitch. */
export const info = (yOffset?: number): ActionInfoText => ({ type: 'info', yOffset });
export const participant = (yOffset: number): ActionInfoText => ({ type: 'participant', yOffset });
export const score = (yOffset: number): ActionInfoText => ({ type: 'score', yOffset });

interface Icon {
  videoIcon?: string;
  videoIconUnturned?: boolean;
}
type Offset = readonly [x: number, y: number];

/** Words beside the action. For the away side they stand as far to the other side, unless told otherwise. */
export const beside = (
  visibleTexts: readonly ActionInfoText[],
  [x, y]: Offset,
  icon: Icon = {},
  [rightX, rightY]: Offset = [-x, y],
): ActionInfoConfig => ({
  type: 'moving',
  visibleTexts,
  scale: 0.7,
  position: { left: { x, y }, right: { x: rightX, y: rightY } } satisfies BySide<object>,
  ...icon,
});

/** Words in the middle of the pitch. */
export const central = (visibleTexts: readonly ActionInfoText[], icon: Icon = {}): ActionInfoConfig => ({
  type: 'central',
  visibleTexts,
  scale: 0.9,
  ...icon,
});

/** An action that is told in words alone: nothing is drawn on the pitch. */
export const onlyWords = (config: ActionInfoConfig): ActionConfig => ({ visibleSlots: [], info: config });
/** An action that is told in words, over a darkened pitch. */
export const onBackdrop = (config: ActionInfoConfig): ActionConfig => ({ ...onlyWords(config), bg: true });
