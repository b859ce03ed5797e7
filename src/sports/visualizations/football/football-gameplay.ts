/*
 * Moves the ball over the football pitch, either within the zone of the current event or through a
 * scripted move such as a corner or a save. A script may first lead the ball to a starting place
 * and then runs a tween to its target. Many scripts end by setting a follow-up type in `update`
 * and, after a pause, changing the action themselves. Spin and lift are computed from
 * `_activeSpecialTargetPosition`, so it has to be set before the tween runs.
 */
import { backIn, linear, quadraticOut } from '../scene/easing';
import type { Point } from '../scene/nodes';
import { BallGameplay, type Bounds, type Special, USUAL_TURN, type Zone } from '../shared/ball-gameplay';
import { PointingCircle } from '../shared/ball-marks';
import type { BySide, VisualizationsHost } from '../shared/visualization.model';

type Numbered = Readonly<Record<'1' | '2', Point>>;
type HighLow = Readonly<Record<'up' | 'down', Point>>;
/**
 * Where a scripted move takes the ball. Corner kicks (`Numbered`) and missed shots (`HighLow`) have two possible
 * points.
 */
type Target = BySide<Point | Numbered | HighLow>;

const at = (x: number, y: number): Point => ({ x, y });

// In the positions below, "left" is the home side, which attacks the goal on the right.
const _CENTER_POSITION = at(332, 86);
const _GOAL_POSITION = { left: at(570, 80), right: at(90, 80) };
const _GOALKICK_INIT_POSITION = { left: at(110, 86), right: at(550, 86) };
const _PENALTY_POSITION = { left: at(517, 83), right: at(141, 83) };
const _PENALTY_MISSED_POSITION = { left: at(600, 43), right: at(62, 43) };
const _SHOT_MISSED_POSITION = {
  left: { up: at(570, 32), down: at(633, 140) },
  right: { up: at(84, 32), down: at(30, 140) },
};
/**
 * For the left side, these two places are the first and last keys of the `caught` ball in the
 * football drawings: (100, 65) and (109, 77). Keep them equal, so that the gameplay ball and the
 * drawn ball meet at the same points. The right side mirrors them with x replaced by 660 - x.
 */
const _GOAL_KEEPER_SAVE_POSITION = { left: at(100, 65), right: at(560, 65) };
const _GOAL_KEEPER_SAVE_AFTER_POSITION = { left: at(109, 77), right: at(551, 77) };
const CORNER_POSITION = {
  left: { '1': at(617, 187), '2': at(530, 11) },
  right: { '1': at(47, 187), '2': at(130, 11) },
};

/**
 * Decides which post a missed shot passes: the upper one if the ball is above this y coordinate, otherwise the lower
 * one.
 */
const POST_Y = 80;
const FOLLOW_UP = 1500;

const TOP = 22;
const BOTTOM = 179;
/** A part of the pitch between two slanting lines. The parameters are the x coordinates of the lines' ends. */
const part = (topLeft: number, topRight: number, bottomRight: number, bottomLeft: number): Zone => [
  at(topLeft, TOP),
  at(topRight, TOP),
  at(bottomRight, BOTTOM),
  at(bottomLeft, BOTTOM),
];

/**
 * Each event type has its own strip, and the strips move towards the attacked goal. Along the top
 * edge, the left side goes from 137-298 through 347-444 to 465-529. The bottom edges have other x
 * values because the pitch is drawn in perspective.
 */
const ZONES: Bounds = {
  ball_safe: { left: part(137, 298, 292, 63), right: part(373, 525, 606, 378) },
  attack: { left: part(347, 444, 479, 348), right: part(222, 319, 318, 183) },
  dangerous_attack: { left: part(465, 529, 604, 513), right: part(134, 198, 153, 59) },
};

export class FootballGameplay extends BallGameplay<Target> {
  private readonly circle = new PointingCircle();
  private readonly showThrowInAnimation: (x: number) => void;
  protected override _bounds = ZONES;
  protected override _specials = this.#makeSpecials();

  constructor(parts: { visualizationsManager: VisualizationsHost; showThrowInAnimation: (x: number) => void }) {
    super(parts);
    this.showThrowInAnimation = parts.showThrowInAnimation;
  }

  override start(): this {
    super.start();
    this._rotationContent = this._ball;
    this.circle.initialize({ clock: this.clock, container: this.scene.gameplayContainer });
    this.reset();
    return this;
  }

  /**
   * The circle belongs to a free kick that may be over now. Hiding it here does not disturb a new
   * free kick, which shows the circle later, when the ball has reached its spot.
   */
  override changeAction(eventType?: string): void {
    super.changeAction(eventType);
    this.circle.hide();
  }

  /** After a save, puts the ball beside the keeper and lets the animation play on. */
  runGoalkeepersaveAfterAction(): void {
    this._ball.place(_GOAL_KEEPER_SAVE_AFTER_POSITION[this.side]);
    // The type has to be in `update` before the call below, which passes no event type of its own.
    this.update.type = 'ball_safe';
    this.scene.clearAction();
    this.changeAction();
  }

  protected override reset(): void {
    this._ball.place(_CENTER_POSITION);
  }

  protected override runBoundsTween(point: Point): void {
    this._tween = this.rollTo(point, USUAL_TURN, {
      speed: 1000,
      delay: this.getRandom(0, 250),
      easing: quadraticOut,
      onStart: () => (this._ball.alpha = 1),
      onComplete: () => this.changePosition(),
    });
  }

  /**
   * Picks one point from the three possible shapes of a target. A corner takes the entry for the
   * scene's random vertical side, and a missed shot goes by the ball's height. For the left side,
   * a ball at y 100 is aimed at (633, 140), and one at exactly 80 still goes up, to (570, 32).
   */
  protected override getActiveSpecialTargetPosition(): Point | undefined {
    const target = this.activeSpecial?.targetPosition[this.side];
    if (!target) return undefined;
    if ('1' in target) return target[this.scene.randomVerticalSide];
    if ('up' in target) return this._ball.y > POST_Y ? target.down : target.up;
    return target;
  }

  protected override getActiveSpecialInitPosition(): Point | undefined {
    return this.activeSpecial?.initPosition?.[this.side];
  }

  /**
   * After `ms`, the animation plays on as if the match had reported an event of this type. This fills the time until
   * the next real event.
   */
  #goOnAs(type: string, ms = FOLLOW_UP): void {
    // The type changes at once, while the switch of the action waits for `ms`.
    this.update.type = type;
    this.follow(ms, () => {
      this.changeAction();
      this.scene.clearAction();
    });
  }

  /** Returns the rotation of a ball that spins backwards on its way to the target. */
  #reversed(distancePerTurn: number): () => number {
    // Turning round the sign of the horizontal distance reverses the spin. With the ball at x 400
    // and the target at 550, this passes -150 where `#rolling` passes 150; the vertical distance
    // stays the same.
    return () => {
      const target = this._activeSpecialTargetPosition!;
      return this.getRotation({ x: this._ball.x - target.x, y: target.y - this._ball.y }, distancePerTurn);
    };
  }

  #rolling(distancePerTurn: number): () => number {
    // The distance is worked out when the function is called, because the table is built before a
    // target exists and a throw-in sets its target late.
    return () => {
      const target = this._activeSpecialTargetPosition!;
      return this.getRotation({ x: target.x - this._ball.x, y: target.y - this._ball.y }, distancePerTurn);
    };
  }

  /**
   * Lifts the ball above its path by up to `height`. It is highest in the middle of the path if `halfTurns` is 1, and
   * at the end if it is 0.5.
   */
  #lift(height: number, halfTurns: 0.5 | 1): ({ x }: Point) => void {
    return ({ x }) => {
      const end = this._activeSpecialTargetPosition!.x;
      // Maps the way from start to end onto angles from 0 to `halfTurns` times π. For a goal kick
      // from x 110 to 416, x 263 gives π/2 and the full 40, and the end gives 0, so the ball lands
      // on its target. With 0.5 the sine ends at 1, so a missed shot finishes a full `height`
      // above the listed point.
      const range = [x, this._initialPosition.x, end, 0, halfTurns * Math.PI] as const;
      this._ball.y -= this.getNormalizedSinValueInRange(...range, height);
    };
  }

  #leadTo(target: Point, onComplete: () => void): void {
    this._ball.alpha = 1;
    this._beforeSpecialTween = this.rollTo(target, 80, { speed: 1000, easing: quadraticOut, onComplete });
  }

  /**
   * Runs once, during construction. Values written directly into the table, such as the y of a
   * blocked shot, are fixed then for this instance, whereas the callbacks read the side and the
   * ball's position when the move runs.
   */
  #makeSpecials(): Readonly<Record<string, Special<Target>>> {
    const blocked = (x: number) => at(x, this.getRandom(60, 100));
    // The sides are swapped first, so that the follow-up is played for the team that now has the
    // ball.
    const otherSideGoesOn = () => {
      this.swapSides();
      this.#goOnAs('ball_safe');
    };
    return {
      goal: {
        targetPosition: _GOAL_POSITION,
        tweenParams: { speed: 250, easing: quadraticOut, onComplete: () => this.reset() },
      },
      corner: {
        targetPosition: CORNER_POSITION,
        tweenParams: { speed: 1000, easing: quadraticOut, onComplete: () => this.#goOnAs('dangerous_attack') },
      },
      shot_blocked: {
        targetPosition: { left: blocked(130), right: blocked(530) },
        tweenParams: { speed: 300, easing: quadraticOut, onComplete: () => this.#goOnAs('ball_safe') },
      },
      offside: {
        targetPosition: { left: at(536, 144), right: at(127, 144) },
        tweenParams: { speed: 1000, easing: quadraticOut, onComplete: otherSideGoesOn },
      },
      shot_on_target: {
        targetPosition: { left: at(550, 86), right: at(110, 86) },
        tweenParams: { speed: 250, easing: quadraticOut, onComplete: otherSideGoesOn },
      },
      shot_off_target: {
        targetPosition: _SHOT_MISSED_POSITION,
        tweenParams: {
          speed: 700,
          easing: quadraticOut,
          propertiesFrom: { rotation: 0 },
          propertiesTo: { rotation: this.#reversed(400) },
          onUpdate: this.#lift(30, 0.5),
          // The order matters: the new place is looked up with the side after the swap. When the
          // left side misses, the side becomes right and the ball is put at (550, 86), near the
          // goal that was attacked.
          onComplete: () => {
            this.deactivate();
            this.swapSides();
            this._ball.place(_GOALKICK_INIT_POSITION[this.side]);
            this.#goOnAs('ball_safe');
          },
        },
      },
      penalty: {
        targetPosition: _PENALTY_POSITION,
        tweenParams: { speed: 1000, easing: quadraticOut },
      },
      penalty_missed: {
        targetPosition: _PENALTY_MISSED_POSITION,
        initPosition: _PENALTY_POSITION,
        tweenParams: {
          speed: 500,
          easing: quadraticOut,
          propertiesFrom: { rotation: 0 },
          propertiesTo: { rotation: this.#reversed(400) },
          onUpdate: this.#lift(10, 0.5),
          // The side is not swapped here, so the opposite goal kick place is chosen by hand: a
          // miss by the left side puts the ball at (550, 86). After a second the action is cleared
          // and the ball becomes active again.
          onComplete: () => {
            this.deactivate();
            this._ball.place(this.side === 'left' ? _GOALKICK_INIT_POSITION.right : _GOALKICK_INIT_POSITION.left);
            this.follow(1000, () => {
              this.scene.clearAction();
              this.activate();
            });
          },
        },
      },
      goal_kick: {
        targetPosition: { left: at(416, 86), right: at(242, 86) },
        initPosition: _GOALKICK_INIT_POSITION,
        // There is no roll to the starting place. The ball is put there directly, and the tween's
        // delay of 1000 ms gives the pause before the kick.
        beforeSpecialTween: () => {
          this._ball.place(_GOALKICK_INIT_POSITION[this.side]);
          this.runSpecialTween();
        },
        tweenParams: {
          speed: 1000,
          delay: 1000,
          easing: linear,
          propertiesFrom: { rotation: 0 },
          propertiesTo: { rotation: this.#rolling(200) },
          onUpdate: this.#lift(40, 1),
          onComplete: () => this.#goOnAs('attack', 100),
        },
      },
      free_kick: {
        targetPosition: { left: at(550, 86), right: at(110, 86) },
        // Rolls the ball to a random place in the attack zone. The circle appears on arrival and
        // marks the ball during the 2000 ms before the kick.
        beforeSpecialTween: () =>
          this.#leadTo(this.getRandomFromBounds(this.getActiveBounds('attack')!), () => {
            this.circle.show({ position: this._ball });
            this.runSpecialTween();
          }),
        tweenParams: {
          speed: 1000,
          delay: 2000,
          easing: linear,
          propertiesFrom: { rotation: 0 },
          propertiesTo: { rotation: this.#reversed(200) },
          onUpdate: this.#lift(40, 1),
          onComplete: () => this.#goOnAs('dangerous_attack', 100),
        },
      },
      throw_in: {
        // A placeholder. The real target is set when the ball has reached the touchline.
        targetPosition: { left: _CENTER_POSITION, right: _CENTER_POSITION },
        beforeSpecialTween: () => this.#takeToTheLine(),
        tweenParams: {
          speed: 1000,
          delay: 2000,
          easing: backIn,
          propertiesFrom: { rotation: 0 },
          propertiesTo: { rotation: this.#rolling(600) },
          onComplete: () => {
            this.update.type = 'ball_safe';
            this.scene.clearAction();
            this.follow(500, () => this.changeAction());
          },
        },
      },
      goalkeeper_save: {
        targetPosition: _GOAL_KEEPER_SAVE_POSITION,
        // The action is hidden while the ball flies to the keeper and shown when it arrives,
        // because the keeper's drawing contains a ball of its own.
        beforeSpecialTween: () => {
          this.scene.hideAction();
          this.runSpecialTween();
        },
        tweenParams: {
          speed: 500,
          easing: quadraticOut,
          onComplete: () => {
            this.scene.showAction();
            this.deactivate();
          },
        },
      },
    };
  }

  #takeToTheLine(): void {
    const isBelow = this.scene.randomVerticalSide === '1';
    const { x } = this._ball;
    this.scene.hideAction();
    // A ball with x between 179 and 455 goes to the touchline within 20 of where it is; any other
    // takes x 300. A ball at 520 therefore moves to 300, which keeps the throw away from the
    // corners.
    const place = at(x > 179 && x < 455 ? x + this.getRandom(-20, 20) : 300, isBelow ? 190 : 1);
    this.#leadTo(place, () => {
      this.showThrowInAnimation(this._ball.x);
      // Replaces the placeholder from the table, which has to happen before `runSpecialTween()`.
      // The throw goes 40 into the pitch, from y 190 to 150 or from 1 to 41, and up to 30
      // sideways.
      this._activeSpecialTargetPosition = at(
        this._ball.x + this.getRandom(-30, 30),
        this._ball.y + (isBelow ? -40 : 40),
      );
      this.runSpecialTween();
    });
  }
}
