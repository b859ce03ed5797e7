/*
 * Moves the ball over the basketball court. Between shots it dribbles from point to point in the
 * attacking half. A shot runs in stages, and the completion callback of one stage starts the next:
 * roll to the spot, lift, fly to the rim, drop or rebound, then dribble again as `ball_safe`. The
 * stages move `_ball`, while the bounce moves `_ballSprite`, and `behaviour` tells whether the
 * bounce may do so. Tweens are kept in fields so that a new event can stop a shot halfway.
 */
import { quadraticOut, sineIn, sineInOut, sineOut } from '../scene/easing';
import type { Running } from '../scene/frame-clock';
import type { Point } from '../scene/nodes';
import { BallGameplay, type Bounds, type Special, USUAL_TURN, type Zone, zone } from '../shared/ball-gameplay';
import { BallShadow, BallTrajectory } from '../shared/ball-marks';
import type { BySide } from '../shared/visualization.model';
import { BallMarker } from './ball-marker';

const at = (x: number, y: number): Point => ({ x, y });

// The home side, "left", attacks the rim on the right.
const _FREE_THROW_POSITION = { left: at(488, 116), right: at(176, 116) };
const _GOAL_POSITION = { left: at(531, 36), right: at(131, 36) };
const _GOAL_MISSED_POSITION = { left: at(520, 32), right: at(142, 32) };
const _FROM_GOAL_POSITION = { left: at(531, 119), right: at(131, 119) };
const _FROM_GOAL_MISSED_POSITION = { left: at(438, 75), right: at(226, 75) };
const _TWO_POINTS_AREA = { left: zone(471, 520, 75, 162), right: zone(142, 192, 75, 162) };
const _THREE_POINTS_AREA = { left: zone(308, 428, 55, 213), right: zone(231, 351, 55, 213) };
const _THREE_POINTS_SIDE_AREA = { left: zone(442, 560, 179, 213), right: zone(105, 223, 179, 213) };
const _CENTER_POSITION = at(331, 119);
const _BALL_BEHAVIOUR_TYPE = { throwing: 'throwing', dribbling: 'dribbling' } as const;
type BallBehaviour = keyof typeof _BALL_BEHAVIOUR_TYPE;

const ATTACKING_HALF: BySide<Zone> = { left: zone(344, 502, 55, 213), right: zone(160, 319, 55, 213) };
/**
 * Both event types use the same zone, so a change between them does not move the ball to another
 * part of the court.
 */
const ZONES: Bounds = { ball_safe: ATTACKING_HALF, attack: ATTACKING_HALF };

/**
 * The y axis points down. `BOUNCE` is therefore negative and used as a coordinate, while `LIFT` is
 * positive and gets subtracted.
 */
const BOUNCE = -20;
const LIFT = 40;
const GREEN = '#00FF00';

/** Height of a thrown ball above the straight line from `start` to `end`. It is greatest in the middle. */
const arc = (x: number, start: number, end: number, height: number): number =>
  start === end ? 0 : height * Math.sin((Math.PI * (x - end)) / (start - end));

/** Moves the ball in the basketball animation: dribbling in the attacking half, and throws. */
export class BasketballGameplay extends BallGameplay {
  private readonly shadow = new BallShadow();
  private readonly marker = new BallMarker();
  private readonly trajectory = new BallTrajectory();
  private behaviour?: BallBehaviour;
  private _fromGoalTween?: Running;
  private _pickUpBallTween?: Running;
  protected override _bounds = ZONES;
  /**
   * The table is built once, during construction. Whatever depends on the current side or on
   * chance must therefore sit inside a function that is called when the shot runs.
   */
  protected override _specials = this.#makeSpecials();

  override start(): this {
    super.start();
    const { clock } = this;
    this.shadow.initialize({ clock, container: this._ball });
    this.marker.initialize({ clock, container: this.scene.gameplayContainer });
    this.trajectory.initialize({ clock, container: this.scene.gameplayContainer });
    this.reset();
    // The bounce is switched through `behaviour` and not by stopping this tween. During a throw it
    // goes on producing values, which the check in `onUpdate` drops. Without that check the bounce
    // would shake the ball in flight.
    clock.move({
      from: { y: 0 },
      to: { y: BOUNCE },
      duration: 350,
      easing: sineInOut,
      repeat: 'mirror',
      onUpdate: ({ y }) => {
        if (this.behaviour === _BALL_BEHAVIOUR_TYPE.dribbling) this._ballSprite.y = y;
      },
    });
    return this;
  }

  /**
   * The early return means that the shadow is shown on a change to dribbling and not on repeated
   * calls. A throw resets the sprite's own offset to 0, because the lift and the flight move
   * `_ball` itself; a leftover offset of up to 20 would shift the whole arc.
   */
  set ballBehaviour(behaviour: BallBehaviour) {
    if (behaviour === this.behaviour) return;
    this.behaviour = behaviour;
    if (behaviour === _BALL_BEHAVIOUR_TYPE.throwing) this._ballSprite.y = 0;
    else this.shadow.show();
  }

  /**
   * Removes what an interrupted shot may have left behind: a running fall or pick-up, the marks,
   * and a ball that is still fading in. This comes before the base class call, so that the
   * clean-up cannot undo anything that call starts.
   */
  override changeAction(eventType?: string): void {
    this._fromGoalTween?.stop();
    this._pickUpBallTween?.stop();
    this.ballBehaviour = _BALL_BEHAVIOUR_TYPE.dribbling;
    this._ball.alpha = 1;
    this.marker.kill();
    this.trajectory.kill();
    super.changeAction(eventType);
  }

  protected override reset(): void {
    this._ball.place(_CENTER_POSITION);
    this._ballSprite.y = BOUNCE;
  }

  protected override getActiveSpecialTargetPosition(): Point | undefined {
    return this.activeSpecial?.targetPosition[this.side];
  }

  /**
   * The ball stays on its spot for a random pause before it rolls on, and the end of one roll asks
   * for the next position.
   */
  protected override runBoundsTween(point: Point): void {
    this._tween = this.rollTo(point, USUAL_TURN, {
      speed: 1000,
      delay: this.getRandom(700, 2000),
      easing: quadraticOut,
      onComplete: () => this.changePosition(),
    });
  }

  #makeSpecials(): Readonly<Record<string, Special>> {
    // Describes a shot: `approach` brings the ball to its spot, and `tweenParams` describes the
    // flight that `runSpecialTween()` starts later. A miss differs in three ways: it aims at a
    // point beside the rim, shows no action info at the throw, and ends in a rebound instead of a
    // drop.
    const shot = (height: number, approach: () => void, isMissed = false): Special => ({
      targetPosition: isMissed ? _GOAL_MISSED_POSITION : _GOAL_POSITION,
      beforeSpecialTween: approach,
      tweenParams: {
        speed: 1000,
        easing: sineIn,
        propertiesFrom: { rotation: 0 },
        propertiesTo: { rotation: () => (this.side === 'left' ? -10 : 10) },
        onStart: () => {
          if (!isMissed) this.scene.actionInfo?.show();
        },
        // Subtracting the arc bends the straight path upwards. From x 488 to 531 with height 35,
        // the ball is lifted by 35 at x 509.5 and by 0 at both ends, so it still arrives exactly
        // at the target. This needs `_ball.y` to be back on the straight line at each update;
        // otherwise the offsets would add up.
        onUpdate: ({ x }) => {
          this._ball.y -= arc(x, this._initialPosition.x, this._activeSpecialTargetPosition!.x, height);
          this.trajectory.update(this._ball, GREEN, 10, 100);
        },
        onComplete: () => (isMissed ? this.afterGoalMissed() : this.afterGoal()),
      },
    });
    const fromTheLine = () => this.#approach(_FREE_THROW_POSITION[this.side], () => this.initializeStaticThrowing());
    // Takes a function and not an area, so that the choice is made anew for each shot. For three
    // points, a random value of 0.5 or more picks `_THREE_POINTS_SIDE_AREA` and a lower one
    // `_THREE_POINTS_AREA`.
    const from = (area: () => BySide<Zone>) => () =>
      this.#approach(this.getRandomFromBounds(area()[this.side]), () => this.initializeActionThrowing());
    return {
      free_throw: shot(35, fromTheLine),
      missed_free_throw: shot(35, fromTheLine, true),
      one_point: shot(35, fromTheLine),
      two_points: shot(
        50,
        from(() => _TWO_POINTS_AREA),
      ),
      three_points: shot(
        70,
        from(() => (Math.random() >= 0.5 ? _THREE_POINTS_SIDE_AREA : _THREE_POINTS_AREA)),
      ),
    };
  }

  #approach(spot: Point, onComplete: () => void): void {
    this.placeActionInfoNextToBall(spot);
    this._beforeSpecialTween = this.rollTo(spot, USUAL_TURN, { speed: 1000, easing: quadraticOut, onComplete });
  }

  private initializeStaticThrowing(): void {
    this.#pickUp(1000);
  }

  private initializeActionThrowing(): void {
    this.#pickUp(0);
  }

  /**
   * Lifts the ball from the floor and then starts the flight. The flag lets one approach lead to
   * one pick-up: it is cleared here, and a call that finds it cleared does nothing. A ball on the
   * free throw line at y 116 rises to 76, and the delay of 1000 ms keeps it there longer than a
   * shot from the field.
   */
  #pickUp(delay: number): void {
    if (!this._beforeSpecialTweenStarted) return;
    this._beforeSpecialTweenStarted = false;
    const { y } = this._ball;
    this._pickUpBallTween = this.clock.move({
      from: { y },
      to: { y: y - LIFT },
      duration: 500,
      delay,
      easing: sineInOut,
      onStart: () => {
        this.shadow.hide();
        this.marker.show(this._ball);
        this.ballBehaviour = _BALL_BEHAVIOUR_TYPE.throwing;
      },
      onUpdate: (values) => (this._ball.y = values.y),
      onComplete: () => {
        this.runSpecialTween();
        this.trajectory.show(this._ball);
      },
    });
  }

  /**
   * The ball falls straight down from the rim, for the left side from (531, 36) to (531, 119), and
   * fades in again during the first 200 ms.
   */
  private afterGoal(): void {
    const { x, y } = this._ball;
    this._fromGoalTween = this.clock.move({
      from: { x, y },
      to: { ..._FROM_GOAL_POSITION[this.side] },
      duration: 500,
      easing: sineIn,
      onUpdate: (values) => this._ball.place(values),
      onComplete: () => this.#playOn(),
    });
    this._ballVisibilityTween = this.clock.animate(this._ball, { alpha: 0 }, { alpha: 1 }, { duration: 200 });
  }

  /**
   * The rebound flies in a flat arc back into the court. For the left side it goes from x 520 to
   * 438, and halfway, at x 479, it is 20 above the straight line.
   */
  private afterGoalMissed(): void {
    const { x: start, y } = this._ball;
    const end = _FROM_GOAL_MISSED_POSITION[this.side];
    this._fromGoalTween = this.clock.move({
      from: { x: start, y },
      to: { ...end },
      duration: 650,
      easing: sineOut,
      onUpdate: (values) => this._ball.place(at(values.x, values.y - arc(values.x, start, end.x, 20))),
      onComplete: () => this.#playOn(),
    });
  }

  /**
   * Both endings of a shot meet here. The ball dribbles on the spot for a second before the
   * regular movement resumes.
   */
  #playOn(): void {
    this.ballBehaviour = _BALL_BEHAVIOUR_TYPE.dribbling;
    this.scene.clearAction();
    this.marker.hide();
    this.trajectory.hide();
    this.follow(1000, () => this.changeAction('ball_safe'));
  }
}
