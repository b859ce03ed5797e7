/*
 * Defines what the tennis scene shows for each event and plugs the tennis court, drawings, ball
 * play and text into the shared scene. The action table names slots, animations and icons, and
 * `loadAssetsAddons` registers the drawings that these names refer to. The ball's moves are not in
 * the table: `TennisGameplay` keeps its own list for serves, rallies and points, so a new event
 * that moves the ball needs an entry in both.
 */
import { beside, central, info, onBackdrop, participant, score } from '../shared/action-entries';
import type { ActionConfig, ActionInfoConfig, ActionTable } from '../shared/visualization.model';
import { type DemoStep, VisualizationScene } from '../shared/visualization-scene';
import { RainEffect } from './rain-effect';
import { TennisActionInfo } from './tennis-action-info';
import { tennisAnimations } from './tennis-animations';
import { TennisGameplay } from './tennis-gameplay';
import { tennisIcons } from './tennis-icons';

/**
 * Because this type comes from the drawings themselves, a misspelt or removed icon in the action
 * table is a compile error.
 */
type Icon = keyof typeof tennisIcons;

/**
 * For events decided on the court: the text appears together with the tinted half and its
 * chevrons, both defined in `tennisAnimations`.
 */
const inCourt = (config: ActionInfoConfig): ActionConfig => ({
  visibleSlots: ['arrowRed'],
  animationName: 'fieldPoint',
  info: config,
});
const fault = (x: number, videoIcon: Icon) => inCourt(beside([info(18), participant(-15)], [x, 0], { videoIcon }));
const won = (x: number, y: number, videoIcon: Icon) =>
  inCourt(beside([participant(-30), info(-5), score(35)], [x, y], { videoIcon }));
const ofPlayer = (videoIcon: Icon, videoIconUnturned?: boolean) =>
  onBackdrop(central([info(65), participant(-55)], { videoIcon, videoIconUnturned }));

/**
 * `score` entries don't say which score is shown; `TennisActionInfo` decides by event type. A
 * point or an ace shows the game score, a game shows the set score, and a finished set or match
 * shows the main score.
 */
const actions: ActionTable = {
  ball_in_play: { visibleSlots: [], noSide: true },
  timeout: onBackdrop(central([info(65)], { videoIcon: 'videoIconTimeout', videoIconUnturned: true })),
  rain_delay: { ...onBackdrop(central([info(65)], { videoIcon: 'videoIconRainDelay' })), particlesClass: RainEffect },
  final_set: onBackdrop(central([info()])),
  service_fault: fault(-95, 'videoIconServiceFault'),
  injury_break: ofPlayer('videoIconInjuryBreak'),
  retired: ofPlayer('videoIconRetired'),
  let_serve: ofPlayer('videoIconLetServe'),
  challenge: ofPlayer('videoIconChallenge'),
  double_fault: fault(-120, 'videoIconDoubleFaults'),
  ace: won(-120, -10, 'videoIconAce'),
  period: ofPlayer('videoIconPeriod', true),
  finished: onBackdrop(central([info(-25), score(15)])),
  set_finished: onBackdrop(central([info(-25), score(15)])),
  point: won(-100, 30, 'videoIconPoint'),
  game: onBackdrop(central([info(-5), participant(-30), score(35)])),
};

/**
 * The eleven points alternate and begin and end with R, so R gets six and L five.
 */
const DEMO: readonly DemoStep[] = [
  ...Array.from({ length: 11 }, (_, i): DemoStep => ['point', i % 2 === 0 ? 'R' : 'L']),
  ['double_fault', 'R'],
  ['rain_delay', 'L'],
  ['let_serve', 'L'],
  ['game', 'L'],
  ['set_finished', 'L'],
  ['finished'],
  ['challenge', 'L'],
  ['injury_break', 'L'],
  ['retired', 'L'],
  ['period', 'R'],
  ['timeout', 'R'],
];

export class TennisVisualization extends VisualizationScene {
  protected override _currentFieldType = 'carpet';
  override readonly _config = { actions };

  override demo(): void {
    // The scores stay the same for all steps, so each point shows 40 and 15 and the game shows 1
    // and 1. With server 2, the right side serves.
    this.showDemoStep(DEMO, { gameScore: ['40', '15'], setScore: ['1', '1'], server: 2 });
  }

  protected override loadAssetsAddons(): void {
    super.loadAssetsAddons();
    this.addDrawing('animations', tennisAnimations);
    // Each icon is registered under its own key, which is the name that the action table passes as
    // `videoIcon`.
    for (const [name, drawing] of Object.entries(tennisIcons)) this.addDrawing(name, drawing);
    this.addPicture('ball', 'assets/gfx/tennis/ball.svg');
  }

  protected override addGamePlay(): void {
    // `start` attaches the ball's shadow, trail and landing circle to the scene, and returns the
    // gameplay itself, so the field holds one that is ready to play.
    this._gameplay = new TennisGameplay({ visualizationsManager: this.visualizationsManager }).start();
  }

  protected override addActionInfo(): TennisActionInfo {
    return new TennisActionInfo({
      visualizationsManager: this.visualizationsManager,
      infoContainer: this.infoLayer,
    });
  }
}
