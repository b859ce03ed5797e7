/*
 * Defines how the football scene presents each match event: which slots and animation it shows,
 * and where its words and icon go. The table of actions holds this as data, and the class hands it
 * to the base class through `_config`. The class also registers the drawings that the table names
 * and creates the gameplay. Control passes both ways between the two: the gameplay asks the scene
 * to show the throw-in arrow, and the scene tells the gameplay when the keeper's animation has
 * ended.
 */
import { beside, central, info, onBackdrop, onlyWords, participant, score } from '../shared/action-entries';
import type { ActionInfoText, ActionTable } from '../shared/visualization.model';
import { type DemoStep, VisualizationScene } from '../shared/visualization-scene';
import { ConfettiEffect } from './confetti-effect';
import { footballAnimations } from './football-animations';
import { FootballGameplay } from './football-gameplay';
import { footballIcons } from './football-icons';

/**
 * Restricts icon names in the table to existing drawings, so a misspelled or removed one fails to
 * compile.
 */
type Icon = keyof typeof footballIcons;

/**
 * `x` and `y` place the whole group of words. Without `videoIcon`, as for `attack`, the words
 * appear alone.
 */
const besideAction = (x: number, y: number, videoIcon?: Icon) =>
  beside([info(18), participant(-11)], [x, y], { videoIcon });
/**
 * `more` adds lines to the event's own text, such as the participant for cards and substitutions.
 * The kick-off has none.
 */
const overBackdrop = (videoIcon: Icon, ...more: readonly ActionInfoText[]) =>
  onBackdrop(central([info(65), ...more], { videoIcon }));

// Defines how each event of a match is shown. `afterSave` is called after a goalkeeper's save.
const actions = (afterSave: () => void): ActionTable => ({
  attack: { visibleSlots: ['attack'], info: besideAction(-50, 0) },
  dangerous_attack: {
    visibleSlots: ['dangerousAttack'],
    animationName: 'dangerousAttack',
    info: besideAction(50, 0),
  },
  ball_safe: { visibleSlots: ['ballSafe'], animationName: 'ballSafe', info: besideAction(-70, 0) },
  kick_off: overBackdrop('videoIconKickOff'),
  corner: {
    visibleSlots: ['corner'],
    swapSides: true,
    animationNameRandomVerticalSidePostfix: true,
    info: besideAction(80, 10, 'videoIconCorner'),
  },
  yellow_card: overBackdrop('videoIconYellowCard', participant(-55)),
  red_card: overBackdrop('videoIconRedCard', participant(-55)),
  offside: { visibleSlots: ['offside'], info: besideAction(70, 0, 'videoIconOffside') },
  penalty: { visibleSlots: ['penaltyArrow'], info: besideAction(60, -4, 'videoIconPenalty') },
  throw_in: {
    visibleSlots: ['throwIn'],
    animationName: 'throwIn',
    animationNameRandomVerticalSidePostfix: true,
    info: besideAction(-50, 0, 'videoIconThrowIn'),
  },
  shot_on_target: {
    visibleSlots: ['shotsTarget'],
    animationName: 'shotsOnTarget',
    info: besideAction(-4, -3, 'videoIconShotsOnTarget'),
  },
  shot_off_target: {
    visibleSlots: ['shotsTarget'],
    animationName: 'shotsOffTarget',
    info: besideAction(-25, -47, 'videoIconShotsOffTarget'),
  },
  goal_kick: onlyWords(besideAction(-100, 40, 'videoIconGoalKick')),
  free_kick: onlyWords(besideAction(-100, 40, 'videoIconFreeKick')),
  goal: {
    ...onlyWords(central([info(65), participant(-55)], { videoIcon: 'videoIconGoal' })),
    particlesClass: ConfettiEffect,
  },
  substitution: overBackdrop('videoIconSubstitution', participant(-55)),
  goalkeeper_save: {
    visibleSlots: ['goalKeeperSave'],
    animationName: 'goalKeeperSave',
    animationLoop: false,
    animationOnComplete: afterSave,
    info: besideAction(-50, 40, 'videoIconGoalkeeperSave'),
  },
  shot_blocked: onlyWords(besideAction(-100, 40, 'videoIconShotBlocked')),
  penalty_missed: {
    visibleSlots: ['penaltyArrow'],
    animationName: 'penalty',
    info: besideAction(60, -4, 'videoIconShotsOffTarget'),
  },
  finished: onBackdrop(central([info(-5), score(35)])),
  period: onBackdrop(central([info(-65), score(65)], { videoIcon: 'videoIconPeriod', videoIconUnturned: true })),
});

/**
 * The side is that of the team the event belongs to, so a save by `R` follows an attack by `L`,
 * and a blocked shot by `L` follows an attack by `R`. The spec expects 56 steps that start with
 * `ball_safe` for `L` and end with it for `R`.
 */
const DEMO: readonly DemoStep[] = [
  ['ball_safe', 'L'], ['attack', 'L'], ['dangerous_attack', 'L'], ['goal', 'L'],
  ['ball_safe', 'R'], ['attack', 'R'], ['dangerous_attack', 'R'], ['goal', 'R'],
  ['ball_safe', 'L'], ['attack', 'L'], ['penalty', 'L'], ['penalty_missed', 'L'], ['goal_kick', 'R'],
  ['ball_safe', 'R'], ['attack', 'R'], ['penalty', 'R'], ['penalty_missed', 'R'], ['goal_kick', 'L'],
  ['attack', 'L'], ['shot_off_target', 'L'], ['attack', 'R'], ['shot_off_target', 'R'],
  ['attack', 'L'], ['shot_on_target', 'L'], ['attack', 'R'], ['shot_on_target', 'R'],
  ['attack', 'L'], ['goalkeeper_save', 'R'], ['attack', 'R'], ['goalkeeper_save', 'L'],
  ['ball_safe', 'R'], ['throw_in', 'R'], ['dangerous_attack', 'L'], ['throw_in', 'L'],
  ['attack', 'R'], ['free_kick', 'R'], ['attack', 'L'], ['free_kick', 'L'],
  ['attack', 'L'], ['corner', 'L'], ['attack', 'R'], ['corner', 'R'],
  ['attack', 'L'], ['offside', 'L'], ['attack', 'R'], ['offside', 'R'],
  ['dangerous_attack', 'R'], ['shot_blocked', 'L'], ['dangerous_attack', 'L'], ['shot_blocked', 'R'],
  ['yellow_card', 'R'], ['ball_safe', 'R'], ['substitution', 'L'], ['ball_safe', 'R'],
  ['red_card', 'R'], ['ball_safe', 'R'],
]; // prettier-ignore

export class FootballVisualization extends VisualizationScene {
  protected override _currentFieldType = 'green';
  /**
   * Undefined until `addGamePlay` has run. The callback in `_config` reads it only when a save
   * ends.
   */
  private football?: FootballGameplay;
  override readonly _config = {
    actions: actions(() => {
      // Hides the keeper before the gameplay continues. In the reverse order, this call could hide
      // what the gameplay has just shown.
      this.hideAction();
      this.football?.runGoalkeepersaveAfterAction();
    }),
  };

  override demo(): void {
    this.showDemoStep(DEMO);
  }

  /**
   * Shows the arrow of a throw-in beside the ball. `x` is the ball's position. The arrow's offset differs between the
   * two touchlines.
   */
  showThrowInAnimation(x: number): void {
    // For a ball at 332, the arrow is placed at 456 if the side is '1', otherwise at 420. The
    // position is set before the action becomes visible, so the arrow doesn't flash up at its
    // previous place.
    this.actionsContainer.x = x + (this.randomVerticalSide === '1' ? 124 : 88);
    this.showAction();
  }

  protected override loadAssetsAddons(): void {
    super.loadAssetsAddons();
    this.addDrawing('animations', footballAnimations);
    // The keys become the drawing names to which `videoIcon` in the table refers.
    for (const [name, drawing] of Object.entries(footballIcons)) this.addDrawing(name, drawing);
    this.addPicture('ball', 'assets/gfx/football/ball.svg');
  }

  protected override addGamePlay(): void {
    // Both fields receive what `start()` returns. `_gameplay` serves the base class, while
    // `football` keeps the specific type that the callback after a save needs.
    this._gameplay = this.football = new FootballGameplay({
      visualizationsManager: this.visualizationsManager,
      showThrowInAnimation: (x) => this.showThrowInAnimation(x),
    }).start();
  }

  protected override setVisibleSlots(type: string): void {
    // The table's `corner` only stands for a group of slots, one for each combination of side and
    // touchline. The name is therefore completed here with both values, and the base class handles
    // other events, also when there is no current action.
    if (this.configAction?.visibleSlots[0] !== 'corner') return super.setVisibleSlots(type);
    this.showSlot(`corner_${this.getSide()}_${this.randomVerticalSide}`);
  }
}
