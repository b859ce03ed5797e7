/*
 * Assembles the volleyball scene: it ties event types to texts, icons and court animations, and
 * supplies the ball's movement and the score text through the hooks of the base class. The names
 * are the links between the parts, since an action refers to its slot, animation and icon by the
 * key under which the drawing was added.
 */
import { beside, central, info, onBackdrop, participant, score } from '../shared/action-entries';
import type { ActionConfig, ActionTable } from '../shared/visualization.model';
import { type DemoStep, VisualizationScene } from '../shared/visualization-scene';
import { VolleyballActionInfo } from './volleyball-action-info';
import { volleyballAnimations } from './volleyball-animations';
import { VolleyballGameplay } from './volleyball-gameplay';
import { volleyballIcons } from './volleyball-icons';

/**
 * Taken from the drawings themselves, so an action naming an unknown icon does not compile.
 */
type Icon = keyof typeof volleyballIcons;
type Offset = readonly [x: number, y: number];

/**
 * Shared by both ways of winning a point, which use the same arrow and animation. `left` and
 * `right` place the icon for each side.
 */
const won = (videoIcon: Icon, left: Offset, right: Offset): ActionConfig => ({
  visibleSlots: ['arrowRed'],
  animationName: 'point',
  info: beside([participant(-30), info(-5), score(35)], left, { videoIcon }, right),
});

/**
 * Only `ace` and `point` have a matching special in `VolleyballGameplay`; the other two put their
 * text on a backdrop.
 */
const actions: ActionTable = {
  timeout: onBackdrop(central([info(65)], { videoIcon: 'videoIconTimeout', videoIconUnturned: true })),
  ace: won('videoIconAce', [-110, 50], [50, -50]),
  point: won('videoIconPoint', [-100, 50], [100, 50]),
  period: onBackdrop(
    central([info(-65), participant(-90), score(65)], { videoIcon: 'videoIconPeriod', videoIconUnturned: true }),
  ),
};

/**
 * A step without a letter, such as the timeout, belongs to no side.
 */
const DEMO: readonly DemoStep[] = [
  ['point', 'R'], ['point', 'L'], ['point', 'R'], ['ace', 'R'], ['point', 'L'], ['timeout'],
  ['point', 'R'], ['point', 'L'], ['period', 'L'],
  ['point', 'R'], ['point', 'L'], ['point', 'R'], ['point', 'L'], ['point', 'R'], ['point', 'L'], ['period', 'L'],
]; // prettier-ignore

export class VolleyballVisualization extends VisualizationScene {
  protected override _currentFieldType = 'common';
  override readonly _config = { actions };

  override demo(): void {
    this.showDemoStep(DEMO, { periodScore: ['24', '15'] });
  }

  protected override loadAssetsAddons(): void {
    super.loadAssetsAddons();
    this.addDrawing('animations', volleyballAnimations);
    // Each icon is added under its own key, the same string that `videoIcon` holds in the actions.
    for (const [name, drawing] of Object.entries(volleyballIcons)) this.addDrawing(name, drawing);
    this.addPicture('ball', 'assets/gfx/volleyball/ball.svg');
  }

  protected override addGamePlay(): void {
    // Constructing the gameplay does not yet place the ball or its marks; `start` does that and
    // returns the instance.
    this._gameplay = new VolleyballGameplay({ visualizationsManager: this.visualizationsManager }).start();
  }

  protected override addActionInfo(): VolleyballActionInfo {
    return new VolleyballActionInfo({
      visualizationsManager: this.visualizationsManager,
      infoContainer: this.infoLayer,
    });
  }
}
