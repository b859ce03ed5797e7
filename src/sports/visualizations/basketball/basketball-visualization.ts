/*
 * Ties the parts of the basketball scene together: a table that tells which drawing, texts and
 * icon belong to an event, the assets those entries refer to, and the gameplay that moves the
 * ball. The link between them is by name, so slots, animations and icons in the table must be
 * spelled as in the drawings.
 */
import { beside, central, info, onBackdrop, participant, score } from '../shared/action-entries';
import type { ActionConfig, ActionInfoText, ActionTable } from '../shared/visualization.model';
import { type DemoStep, VisualizationScene } from '../shared/visualization-scene';
import { basketballAnimations } from './basketball-animations';
import { BasketballGameplay } from './basketball-gameplay';
import { basketballIcons } from './basketball-icons';

type Icon = keyof typeof basketballIcons;

const withScore = [participant(-30), info(-5), score(35)];
const withoutScore = [info(18), participant(-15)];

/**
 * `texts` defaults to the set with the score. A missed free throw passes the other set, since it
 * changes no score.
 */
const shot = (
  [slot, animationName]: readonly [slot: string, animationName: string],
  x: number,
  videoIcon: Icon,
  videoIconUnturned?: boolean,
  texts: readonly ActionInfoText[] = withScore,
): ActionConfig => ({
  visibleSlots: [slot],
  animationName,
  info: beside(texts, [x, 60], { videoIcon, videoIconUnturned }),
});
const stop = (videoIcon: Icon, ...texts: readonly ActionInfoText[]): ActionConfig =>
  onBackdrop(central(texts, { videoIcon, videoIconUnturned: true }));

/**
 * Shared by `one_point` and both free throw events, which highlight the same area. Without `as
 * const` this would be an array of strings and not fit the pair that `shot` expects.
 */
const ONE = ['OnePointField', 'onePoint'] as const;

const actions: ActionTable = {
  attack: { visibleSlots: ['attack'], info: beside(withoutScore, [-50, 15]) },
  free_throw: shot(ONE, 50, 'videoIconFreeThrow'),
  missed_free_throw: shot(ONE, 50, 'videoIconMissedFreeThrow', false, withoutScore),
  one_point: shot(ONE, 50, 'videoIconOnePoint', true),
  two_points: shot(['twoPointsField', 'twoPoints'], 10, 'videoIconTwoPoints', true),
  three_points: shot(['threePointsField', 'threePoints'], -90, 'videoIconThreePoints', true),
  foul: stop('videoIconFoul', info(65), participant(-55)),
  finished: onBackdrop(central([info(-25), score(15)])),
  period: stop('videoIconPeriod', info(-65), participant(-90), score(65)),
  timeout: stop('videoIconTimeout', info(65)),
};

/**
 * Puts an attack before the event, first for 'R' and then for 'L', so the ball is already in play
 * when the event comes.
 */
const afterAttack = (type: string): readonly DemoStep[] => [
  ['attack', 'R'],
  [type, 'R'],
  ['attack', 'L'],
  [type, 'L'],
];
/**
 * Opens with eleven three-pointers: indexes 0 to 4 go to 'R' and the other six to 'L'.
 */
const DEMO: readonly DemoStep[] = [
  ...Array.from({ length: 11 }, (_, i): DemoStep => ['three_points', i < 5 ? 'R' : 'L']),
  ['period', 'R'],
  ['foul', 'R'],
  ...['three_points', 'two_points', 'one_point', 'free_throw'].flatMap(afterAttack),
  ['timeout', 'R'],
  ...afterAttack('missed_free_throw'),
  ['finished', 'R'],
];

export class BasketballVisualization extends VisualizationScene {
  protected override _currentFieldType = 'common';
  override readonly _config = { actions };

  override demo(): void {
    this.showDemoStep(DEMO);
  }

  /**
   * Icons are registered under their own keys, the same names that the table passes as
   * `videoIcon`.
   */
  protected override loadAssetsAddons(): void {
    super.loadAssetsAddons();
    this.addDrawing('animations', basketballAnimations);
    for (const [name, drawing] of Object.entries(basketballIcons)) this.addDrawing(name, drawing);
    this.addPicture('ball', 'assets/gfx/basketball/ball.svg');
  }

  protected override addGamePlay(): void {
    this._gameplay = new BasketballGameplay({ visualizationsManager: this.visualizationsManager }).start();
  }
}
