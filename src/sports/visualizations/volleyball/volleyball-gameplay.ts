/*
 * Moves the ball through an endless volleyball rally and through the two events that win a point,
 * a spike and an ace. Each stroke is a tween whose completion starts the next: serve, reception,
 * set, spike, then the same from the other side. `side` names the team playing the ball and
 * selects the landing zone, so it must be swapped whenever the ball crosses the net. The ball's
 * own position is its place on the ground, while its height is kept apart in the `y` of its
 * sprite.
 */
import { quadraticIn, quadraticOut, sineIn, sineInOut, sineOut } from '../scene/easing';
import type { Point } from '../scene/nodes';
import { BallGameplay, type MoveParams, type Special, USUAL_TURN, type Zone, zone } from '../shared/ball-gameplay';
import { BallShadow, BallTrajectory, PointingCircle } from '../shared/ball-marks';
import type { BySide } from '../shared/visualization.model';

const at = (x: number, y: number): Point => ({ x, y });
const TOP = 78;
const BOTTOM = 243;

const _SERVE_POSITION = { left: at(40, 213), right: at(561, 98) };
/**
 * Each side receives in its own half, unlike the attack and ace zones, which are listed by the
 * hitting side and lie across the net.
 */
const _RECEPTION_BOUNDS = { left: zone(130, 262, TOP, BOTTOM), right: zone(395, 528, TOP, BOTTOM) };
/** Where a side sets the volleyball for its spike, close to the net. */
const _ASSIST_BOUNDS = { left: zone(301, 311, TOP, BOTTOM), right: zone(348, 358, TOP, BOTTOM) };
/** Where a side's spikes land. Its aces land in `_ACE_BOUNDS`. */
const _ATTACK_BOUNDS = { left: zone(361, 528, TOP, BOTTOM), right: zone(130, 297, TOP, BOTTOM) };
/**
 * The back strip of the attack zone: for the left side x runs from 461 to 528, where spikes may
 * land from 361 on.
 */
const _ACE_BOUNDS = { left: zone(461, 528, TOP, BOTTOM), right: zone(130, 197, TOP, BOTTOM) };
/**
 * Vertical offset of the ball from the ground; up is negative. `_FLOOR_DISTANCE_LOW` applies to a ball that has just
 * been received.
 */
const _FLOOR_DISTANCE = -50;
const _FLOOR_DISTANCE_LOW = -25;
const _IN_AIR_HEIGHT = 40;
/**
 * `HIGH` and `LOW` are heights above the ground, so they are positive, unlike the offsets they
 * come from: 50 + 40 = 90 and 25.
 */
const HIGH = -_FLOOR_DISTANCE + _IN_AIR_HEIGHT;
const LOW = -_FLOOR_DISTANCE_LOW;
const _CENTER_POSITION = at(329, 158);
const PAUSE = 2000;
const SPECIAL_TURN = 20;
const WHITE = '#FFFFFF';

/** Returns the ball's height at a point of its flight. `share` goes from 0 at the start to 1 at the end. */
type Height = (share: number) => number;
/**
 * Starts and ends at 50 and peaks at 90 halfway.
 */
const arc: Height = (u) => -_FLOOR_DISTANCE + _IN_AIR_HEIGHT * Math.sin(u * Math.PI);

/** Moves the ball in the volleyball animation: serves, sets and spikes. */
export class VolleyballGameplay extends BallGameplay<BySide<Zone>> {
  private readonly shadow = new BallShadow();
  private readonly trajectory = new BallTrajectory();
  private readonly circle = new PointingCircle();
  /**
   * Filled while the object is being built. The callbacks in it read the side, the scene and the
   * target only when they run.
   */
  protected override _specials = this.#makeSpecials();

  /**
   * The shadow goes inside the ball's container and so travels with it. The trail and the circle
   * belong to the court's container and stay where they were drawn when the ball moves on.
   */
  override start(): this {
    super.start();
    const { clock } = this;
    this.shadow.initialize({ clock, container: this._ball });
    this.shadow.show();
    this.trajectory.initialize({ clock, container: this.scene.gameplayContainer });
    this.circle.initialize({ clock, container: this.scene.gameplayContainer });
    this.reset();
    return this;
  }

  /**
   * An action can interrupt a fade or a spike, so the ball is made opaque and the old marks are
   * removed before the new action starts.
   */
  override changeAction(eventType?: string): void {
    this._ball.alpha = 1;
    this.circle.hide();
    this.trajectory.kill();
    super.changeAction(eventType);
  }

  protected override reset(): void {
    this._ball.place(_CENTER_POSITION);
    this._ballSprite.y = _FLOOR_DISTANCE;
  }

  /**
   * Picks a new random landing point in the zone of the hitting side, or gives `undefined` when no
   * special is active.
   */
  protected override getActiveSpecialTargetPosition(): Point | undefined {
    const target = this.activeSpecial?.targetPosition;
    return target && this.getRandomFromBounds(target[this.side]);
  }

  #makeSpecials(): Readonly<Record<string, Special<BySide<Zone>>>> {
    // Handed over as a function, because no target exists yet while the table is being built.
    const rolling = () => {
      const target = this._activeSpecialTargetPosition!;
      return this.getRotation({ x: target.x - this._ball.x, y: target.y - this._ball.y }, SPECIAL_TURN);
    };
    // Builds the winning flight shared by both specials. They differ in the fall from 90 to 0:
    // halfway, a spike is at 45 and an ace, which drops late, still at 67.5.
    const winning = (speed: number, height: Height, widthStep: number, startsTrail: boolean): MoveParams => ({
      speed,
      easing: sineOut,
      propertiesFrom: { rotation: 0 },
      propertiesTo: { rotation: rolling },
      onStart: () => {
        const position = this._activeSpecialTargetPosition!;
        this.scene.actionInfo?.show();
        this.placeActionInfoNextToBall(position, 70);
        this.circle.show({ position });
        // For a spike `assist` has already started the trail; an ace skips that step and starts it
        // here.
        if (startsTrail) this.trajectory.show(this.#picturePlace);
      },
      onUpdate: ({ x }) => {
        const { x: end } = this._activeSpecialTargetPosition!;
        // Height depends on the share of the distance covered in x, not on time, so it keeps in
        // step with the easing. It is negated because up is negative.
        this._ballSprite.y = -height(this.getNormalizedValueInRange(x, this._initialPosition.x, end, 0, 1, 1));
        this.#drawTrail(widthStep);
      },
      onComplete: () => this.#goOnAfterPause(),
    });
    return {
      point: {
        targetPosition: _ATTACK_BOUNDS,
        // Plays reception and both touches of the set first; `assist(false)` then launches the
        // winning spike.
        beforeSpecialTween: () => {
          this.scene.actionInfo?.hideInfo();
          this.reception();
        },
        tweenParams: winning(300, (u) => HIGH * (1 - u), 2.5, false),
      },
      ace: {
        targetPosition: _ACE_BOUNDS,
        // `serveStart` places the ball only after a wait of 500, so it is put into the server's
        // hands here to be there at once.
        beforeSpecialTween: () => {
          this._ball.place(_SERVE_POSITION[this.side]);
          this._ballSprite.y = _FLOOR_DISTANCE;
          this.scene.actionInfo?.hideInfo();
          this.serveStart(true);
        },
        tweenParams: winning(600, (u) => HIGH * (1 - u * u), 10, true),
      },
    };
  }

  /** After a pause, starts the next serve. The side that won the last point serves. */
  #goOnAfterPause(): void {
    // The side is not swapped, so the winner serves. `serveStart` merely queues its work: the fade
    // begun here runs during its wait of 500 and is then stopped.
    this.follow(PAUSE, () => {
      this.serveStart();
      this.trajectory.hide();
      this.circle.hide();
      this.fadeOutBall();
      this.scene.clearAction();
    });
  }

  /**
   * Waits 500, holds the ball for 1000 and tosses it for 300, 1800 in all. Then it plays either
   * the winning ace or an ordinary serve.
   */
  private serveStart(toSpecial = false): void {
    this.follow(500, () => {
      this.stopBallVisibilityTween();
      this._ball.alpha = 1;
      this._ball.place(_SERVE_POSITION[this.side]);
      this._ballSprite.y = _FLOOR_DISTANCE;
      // The toss starts from the present rotation, so the ball does not jump to another angle.
      const { rotation } = this._ballSprite;
      this._beforeSpecialTween = this.clock.move({
        from: { y: _FLOOR_DISTANCE, rotation },
        to: { y: -HIGH, rotation: this.side === 'left' ? -40 : 40 },
        duration: 300,
        delay: 1000,
        easing: sineIn,
        onUpdate: (values) => Object.assign(this._ballSprite, values),
        onComplete: () => (toSpecial ? this.runSpecialTween() : this.serve()),
      });
    });
  }

  private serve(): void {
    // Swapped before the flight, because the reception zone must be that of the receiving side.
    this.swapSides();
    // Falls from 90 to 25, slowly at first: halfway the ball is still at 73.75.
    this.#fly(_RECEPTION_BOUNDS, (u) => HIGH - (HIGH - LOW) * u * u, {
      speed: 600,
      easing: sineInOut,
      onComplete: () => this.preAssist(true),
    });
  }

  private reception(): void {
    this.#fly(_RECEPTION_BOUNDS, arc, { speed: 1000, easing: sineInOut, onComplete: () => this.preAssist() });
  }

  private preAssist(continuing = false): void {
    // Continues from a low reception at 25, peaks at 75 and ends at 50, since the sine of 150
    // degrees is one half. That is the height at which `assist` begins.
    const fromLow: Height = (u) => LOW + 50 * Math.sin((5 * Math.PI * u) / 6);
    this.#fly(_ASSIST_BOUNDS, continuing ? fromLow : arc, {
      speed: 1000,
      easing: sineInOut,
      onComplete: () => this.assist(continuing),
    });
  }

  private assist(continuing: boolean): void {
    // Rises along a quarter wave from 50 to 90, the height from which both kinds of spike start.
    this.#fly(_ASSIST_BOUNDS, (u) => -_FLOOR_DISTANCE + _IN_AIR_HEIGHT * Math.sin((u * Math.PI) / 2), {
      speed: 600,
      easing: quadraticIn,
      onComplete: () => {
        this.trajectory.show(this.#picturePlace);
        // `continuing` tells a rally from a winning point; only the latter ends in the special
        // flight.
        if (continuing) this.attackWithoutPoint();
        else this.runSpecialTween();
      },
    });
  }

  /**
   * The ball ends at 25 rather than on the ground, because the other side receives it. With
   * `preAssist(true)` the cycle repeats until another action takes over.
   */
  private attackWithoutPoint(): void {
    this.#fly(_ATTACK_BOUNDS, (u) => HIGH - (HIGH - LOW) * u, {
      speed: 400,
      easing: quadraticOut,
      onUpdate: () => this.#drawTrail(2.5),
      onComplete: () => {
        this.swapSides();
        this.preAssist(true);
        this.trajectory.hide();
      },
    });
  }

  /** Moves the ball through the air to a random point of the side's zone. */
  #fly(zones: BySide<Zone>, height: Height, params: MoveParams): void {
    const target = this.getRandomFromBounds(zones[this.side]);
    // Read before the tween starts, since the ball's own x changes during the flight.
    const start = this._ball.x;
    this._beforeSpecialTween = this.rollTo(target, USUAL_TURN, {
      ...params,
      // Replaces the `onUpdate` spread in above, so it has to call that one itself. It does so
      // after setting the height, which the trail needs.
      onUpdate: (values) => {
        this._ballSprite.y = -height(this.getNormalizedValueInRange(values.x, start, target.x, 0, 1, 1));
        params.onUpdate?.(values);
      },
    });
  }

  /**
   * Where the ball appears on the picture: its ground position shifted by its height.
   */
  get #picturePlace(): Point {
    return at(this._ball.x, this._ball.y + this._ballSprite.y);
  }

  #drawTrail(widthStep: number): void {
    this.trajectory.update(this.#picturePlace, WHITE, widthStep, widthStep * 10);
  }
}
