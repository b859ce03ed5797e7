import { linear, sineIn } from '../scene/easing';
import type { Point } from '../scene/nodes';
import { BallGameplay, type MoveParams, type Special, USUAL_TURN, type Zone, zone } from '../shared/ball-gameplay';
import { BallShadow, BallTrajectory, PointingCircle } from '../shared/ball-marks';
import type { BySide, Side } from '../shared/visualization.model';

type Two<T> = readonly [T, T];
type Targets = BySide<Two<Zone>>;

const at = (x: number, y: number): Point => ({ x, y });

/** Where a shot lands: `left` if the left side hits the ball, `right` if the right side does. */
const _PRE_RECEPTION_BOUNDS = { left: zone(374, 518, 47, 135), right: zone(141, 285, 47, 135) };
const _SERVE_POSITION: BySide<Two<Point>> = {
  left: [at(109, 55), at(84, 110)],
  right: [at(552, 55), at(577, 110)],
};
const _SERVE_PRE_RECEPTION_BOUNDS: Targets = {
  left: [zone(374, 425, 47, 73), zone(374, 425, 99, 135)],
  right: [zone(236, 285, 47, 73), zone(236, 285, 99, 135)],
};
const _SERVE_FAULT_PRE_RECEPTION_BOUNDS: Targets = {
  left: [zone(374, 518, 27, 27), zone(374, 518, 160, 160)],
  right: [zone(141, 285, 27, 27), zone(141, 285, 160, 160)],
};
/** Vertical offset of the ball from the ground while a player holds or hits it. Negative values are up. */
const _FLOOR_DISTANCE = -40;
const _IN_AIR_HEIGHT = 30;
const _CENTER_POSITION = at(329, 98);
const PAUSE_AFTER_POINT = 2000;
const WHITE = '#FFFFFF';

const opposite = (side?: Side): Side => (side === 'left' ? 'right' : 'left');

/** Moves the ball in the tennis animation, through serves and rallies. A single event can start several moves. */
export class TennisGameplay extends BallGameplay<Point> {
  private readonly shadow = new BallShadow();
  private readonly trajectory = new BallTrajectory();
  private readonly circle = new PointingCircle();
  /** The side that hits the current shot. */
  private _fakeSide?: Side;
  /** Whether the rally has to end, because a player has scored a point. */
  private _isPoint = false;
  /** Whether the latest serve started a rally, so that it was neither an ace nor a fault. */
  private _isWithoutPoint = false;
  private _receptionPosition = _CENTER_POSITION;
  private _lastServeSide: 0 | 1 = 0;
  /** Whether the ball is on its way to a player who will return it. */
  private isRallying = false;
  protected override _specials = this.#makeSpecials();

  override start(): this {
    super.start();
    const { clock } = this;
    this.shadow.initialize({ clock, container: this._ball });
    this.shadow.show();
    this.trajectory.initialize({ clock, container: this.scene.gameplayContainer });
    this.circle.initialize({ clock, container: this.scene.gameplayContainer });
    return this;
  }

  override changeAction(eventType?: string): void {
    this._ball.alpha = 1;
    this.circle.hide();
    this.trajectory.kill();
    this._isPoint = false;
    // When the real rally ends with a point, the animation still has to show the winning shot. If the animation is in
    // the middle of a rally, the ball keeps moving until that shot. If not, the ball starts again from the centre.
    const isPoint = this._visualizationsManager.updateData.type === 'point';
    const playsOn = isPoint && this._isWithoutPoint && this.isRallying;
    this._stopBeforeSpecialTween = !playsOn;
    if (!playsOn) this.deactivate();
    super.changeAction(eventType);
  }

  protected override reset(): void {
    this._ball.place(_CENTER_POSITION);
    this._ballSprite.y = _FLOOR_DISTANCE;
  }

  protected override deactivate(): void {
    this._fakeSide = undefined;
    this.isRallying = false;
    this.reset();
    super.deactivate();
  }

  protected override getActiveSpecialTargetPosition(): Point | undefined {
    return this.activeSpecial?.targetPosition;
  }

  #makeSpecials(): Readonly<Record<string, Special<Point>>> {
    const special = (beforeSpecialTween: () => void): Special<Point> => ({
      // In tennis, `beforeSpecialTween` moves the ball, so any point will do here. Without a point, `changeAction`
      // would hide the ball.
      targetPosition: at(0, 0),
      tweenParams: { speed: 0, easing: linear },
      beforeSpecialTween,
    });
    const fault = special(() => {
      this.serveStart(false, _SERVE_FAULT_PRE_RECEPTION_BOUNDS);
      this.scene.actionInfo?.hideInfo();
    });
    return {
      ball_in_play: special(() => {
        this._fakeSide = this.side;
        this.preReception(true);
      }),
      point: special(() => {
        if (!this._fakeSide) {
          this._fakeSide = this.side;
          this.preReception(true);
        }
        this._isPoint = true;
        this.scene.actionInfo?.hideInfo();
      }),
      ace: special(() => {
        this.serveStart(false, _SERVE_PRE_RECEPTION_BOUNDS);
        this.scene.actionInfo?.hideInfo();
      }),
      service_fault: fault,
      double_fault: fault,
    };
  }

  private serveStart(continuing: boolean, targets: Targets): void {
    const server = this.getServerSide();
    this._isWithoutPoint = continuing;
    this.isRallying = false;
    this._fakeSide = server;
    this._ball.place(_SERVE_POSITION[server][this.swapServeSide()]);
    this._ballSprite.y = _FLOOR_DISTANCE;
    this.follow(500, () => {
      this.stopBallVisibilityTween();
      this._ball.alpha = 1;
      this.isRallying = continuing;
      const { rotation } = this._ballSprite;
      this._beforeSpecialTween = this.clock.move({
        from: { y: _FLOOR_DISTANCE, rotation },
        to: { y: _FLOOR_DISTANCE - _IN_AIR_HEIGHT, rotation: this.update.side === 'left' ? -40 : 40 },
        duration: 300,
        delay: 1000,
        easing: sineIn,
        onUpdate: (values) => Object.assign(this._ballSprite, values),
        onComplete: () => this.serve(continuing, targets),
      });
    });
  }

  private serve(continuing: boolean, targets: Targets): void {
    const box = targets[this.getServerSide()][this.getServePreReceptionSide()];
    this.#shoot(this.getRandomFromBounds(box), continuing, 450, _IN_AIR_HEIGHT - _FLOOR_DISTANCE);
  }

  private preReception(continuing: boolean): void {
    let goesOn = continuing;
    if (this._isPoint) {
      if (this._fakeSide === this.side) this.swapFakeSide();
      else {
        this._fakeSide = this.side;
        goesOn = false;
      }
    }
    const landing = this.getRandomFromBounds(_PRE_RECEPTION_BOUNDS[this._fakeSide ?? this.side]);
    this.#shoot(landing, goesOn, 600, -_FLOOR_DISTANCE);
  }

  /**
   * Moves the ball through the air to the place where it lands. If nobody returns the shot (`continuing` is false), the
   * animation also shows the ball's trail, a circle at the landing place and the event's text.
   */
  #shoot(landing: Point, continuing: boolean, speed: number, height: number): void {
    const start = at(this._ball.x, this._ball.y);
    this._receptionPosition = this.getReceptionPosition(start, landing, continuing);
    this.isRallying = continuing;
    this._beforeSpecialTween = this.rollTo(landing, USUAL_TURN, {
      speed,
      easing: linear,
      onStart: () => {
        if (continuing) return;
        this.scene.actionInfo?.show();
        this.placeActionInfoNextToBall(landing, 70);
        this.circle.show({ position: landing });
        this.trajectory.show(this.#picturePlace);
      },
      onUpdate: ({ x }) => {
        this._ballSprite.y = this.getNormalizedQuadraticValueInRange(x, start.x, landing.x, 0, 1, height) - height;
        this.#drawTrail();
      },
      onComplete: () => this.reception(continuing),
    });
  }

  /** Moves the ball on from where it has landed, up to the other player or out of the court. */
  private reception(continuing: boolean): void {
    const start = this._ball.x;
    const end = this._receptionPosition;
    const params: MoveParams = {
      speed: 500,
      easing: linear,
      onUpdate: ({ x }) => {
        this._ballSprite.y = this.getNormalizedSinValueInRange(x, start, end.x, 0, Math.PI / 2, _FLOOR_DISTANCE);
      },
      onComplete: () => {
        if (continuing) {
          if (!this._isPoint) this.swapFakeSide();
          this.preReception(true);
          return;
        }
        this._isPoint = false;
        this.follow(PAUSE_AFTER_POINT, () => {
          this.serveStart(true, _SERVE_PRE_RECEPTION_BOUNDS);
          this.trajectory.hide();
          this.circle.hide();
          this.scene.clearAction();
        });
      },
    };
    this._beforeSpecialTween = this.rollTo(end, USUAL_TURN, params);
  }

  private getReceptionPosition(start: Point, landing: Point, continuing: boolean): Point {
    const distance = continuing ? this.getRandom(80, 120) : 300;
    const length = Math.hypot(landing.x - start.x, landing.y - start.y) || 1;
    return at(
      landing.x + 1 + (distance * (landing.x - start.x)) / length,
      landing.y + 1 + (distance * (landing.y - start.y)) / length,
    );
  }

  private swapFakeSide(): void {
    this._fakeSide = opposite(this._fakeSide);
  }

  private swapServeSide(): 0 | 1 {
    this._lastServeSide = this._lastServeSide === 0 ? 1 : 0;
    return this._lastServeSide;
  }

  private getServePreReceptionSide(): 0 | 1 {
    return this._lastServeSide === 0 ? 1 : 0;
  }

  private getServerSide(): Side {
    return this.update.server === 1 ? 'left' : 'right';
  }

  get #picturePlace(): Point {
    return at(this._ball.x, this._ball.y + this._ballSprite.y);
  }

  #drawTrail(): void {
    this.trajectory.update(this.#picturePlace, WHITE, 10, 100);
  }
}
