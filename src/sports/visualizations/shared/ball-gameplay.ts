import { type Easing, quadraticOut } from '../scene/easing';
import type { FrameClock, Running } from '../scene/frame-clock';
import { Container, type Point, Sprite } from '../scene/nodes';
import type { BySide, SceneOfHost, Side, VisualizationsHost, VisualizationUpdate } from './visualization.model';

/** A part of the pitch. The corners are in the order upper left, upper right, lower right, lower left. */
export type Zone = readonly [Point, Point, Point, Point];

type BallValues = { x: number; y: number; rotation: number };
type Wanted = Partial<Record<keyof BallValues, number | (() => number)>>;

export interface MoveParams {
  speed: number;
  easing: Easing;
  delay?: number;
  propertiesFrom?: Wanted;
  propertiesTo?: Wanted;
  onStart?(): void;
  /**
   * Called in each frame, after the ball has moved along the ground. This function can add the height of a flying ball.
   */
  onUpdate?(values: BallValues): void;
  onComplete?(): void;
}

/** A scripted move of the ball for one type of event. */
export interface Special<Target = BySide<Point>> {
  targetPosition: Target;
  initPosition?: BySide<Point>;
  /**
   * Brings the ball into position, for example to the touchline before a throw-in. The throw-in itself starts only when
   * this function calls `runSpecialTween()`.
   */
  beforeSpecialTween?(): void;
  tweenParams: MoveParams;
}

export type Bounds = Readonly<Record<string, BySide<Zone>>>;

/** A rectangular part of the pitch. */
export const zone = (left: number, right: number, top: number, bottom: number): Zone => [
  { x: left, y: top },
  { x: right, y: top },
  { x: right, y: bottom },
  { x: left, y: bottom },
];

/** How many pixels a ball rolls during one full rotation. */
export const USUAL_TURN = 95;

const read = (wanted: Wanted = {}): Partial<BallValues> =>
  Object.fromEntries(
    Object.entries(wanted).map(([name, value]) => [name, typeof value === 'function' ? value() : value]),
  );

/**
 * Base class for the movements of the ball. Depending on the event, the ball moves around in a part of the pitch or
 * follows a scripted move.
 */
export abstract class BallGameplay<Target = BySide<Point>> {
  protected readonly _visualizationsManager: VisualizationsHost;
  protected readonly clock: FrameClock;
  protected readonly _ball = new Container();
  protected readonly _ballSprite = new Sprite(undefined, 0.5);
  /** The part of the ball's picture that rotates while the ball moves. */
  protected _rotationContent: Container = this._ballSprite;
  protected _bounds: Bounds = {};
  protected _specials: Readonly<Record<string, Special<Target>>> = {};
  protected _activeBounds?: Zone;
  protected _activeSpecialTargetPosition?: Point;
  protected _activeSpecialInitPosition?: Point;
  protected _initialPosition: Point = { x: 0, y: 0 };
  protected _tween?: Running;
  protected _specialTween?: Running;
  protected _beforeSpecialTween?: Running;
  protected _ballVisibilityTween?: Running;
  protected _specialCompleteTimeoutId?: Running;
  protected _beforeSpecialTweenStarted = false;
  protected _stopBeforeSpecialTween = true;

  /**
   * The match event that the animation shows now. The `updateData` of `_visualizationsManager` may already be the next
   * event.
   */
  protected update: VisualizationUpdate;

  constructor({ visualizationsManager }: { visualizationsManager: VisualizationsHost }) {
    this._visualizationsManager = visualizationsManager;
    this.update = visualizationsManager.updateData;
    this.clock = visualizationsManager.clock;
  }

  /**
   * Puts the ball on the pitch. The constructor can't do this, because the subclass's fields aren't set yet while it
   * runs.
   */
  start(): this {
    this.createBall();
    this.deactivate();
    return this;
  }

  changeAction(eventType?: string): void {
    this.update = this._visualizationsManager.updateData;
    this.stopTween();
    this.stopSpecialTween();
    this.stopBeforeSpecialTween();
    this.stopBallVisibilityTween();
    this._specialCompleteTimeoutId?.stop();
    this._activeBounds = this.getActiveBounds(eventType);
    this._activeSpecialTargetPosition = this.getActiveSpecialTargetPosition();
    this._activeSpecialInitPosition = this.getActiveSpecialInitPosition();
    if (this._activeBounds) {
      this.activate();
      this.changePosition();
    } else if (this._activeSpecialTargetPosition) {
      this.activate();
      this.runSpecialAction();
    } else this.deactivate();
  }

  protected get scene(): SceneOfHost {
    return this._visualizationsManager.visualization!;
  }

  protected get side(): Side {
    return this.update.side ?? 'left';
  }

  protected get activeSpecial(): Special<Target> | undefined {
    return this._specials[this.update.type ?? ''];
  }

  protected createBall(): void {
    this._ballSprite.picture = this.scene.loadedResources.picture('ball');
    this._ball.add(this._ballSprite);
    this.scene.gameplayContainer.add(this._ball);
  }

  /** Puts the ball where a match of this sport starts. */
  protected abstract reset(): void;

  protected runBoundsTween(_point: Point): void {}

  protected getActiveBounds(eventType = this.update.type ?? ''): Zone | undefined {
    return this._bounds[eventType]?.[this.side];
  }

  protected abstract getActiveSpecialTargetPosition(): Point | undefined;

  protected getActiveSpecialInitPosition(): Point | undefined {
    return undefined;
  }

  protected changePosition(): void {
    if (this._activeBounds) this.runBoundsTween(this.getRandomFromBounds(this._activeBounds));
  }

  protected getRandomFromBounds([first, second, third]: Zone): Point {
    return { x: this.getRandom(first.x, second.x), y: this.getRandom(second.y, third.y) };
  }

  protected runSpecialAction(): void {
    const special = this.activeSpecial;
    if (!special?.beforeSpecialTween) return this.runSpecialTween();
    this._beforeSpecialTweenStarted = true;
    special.beforeSpecialTween();
  }

  protected runSpecialTween(): void {
    const params = this.activeSpecial?.tweenParams;
    const target = this._activeSpecialTargetPosition;
    if (!params || !target) return;
    const { x, y } = this._activeSpecialInitPosition ?? this._ball;
    this._initialPosition = { x, y };
    const turn = this.getRotation({ x: target.x - this._ball.x, y: target.y - this._ball.y }, USUAL_TURN);
    const from = { x, y, rotation: this._rotationContent.rotation, ...read(params.propertiesFrom) };
    const to = { x: target.x, y: target.y, rotation: turn, ...read(params.propertiesTo) };
    this._specialTween = this.moveBall(from, to, {
      ...params,
      onStart: () => {
        this._ball.alpha = 1;
        params.onStart?.();
      },
    });
  }

  protected moveBall(from: BallValues, to: BallValues, { speed, onUpdate, ...params }: MoveParams): Running {
    return this.clock.move({
      from,
      to,
      duration: speed,
      delay: params.delay,
      easing: params.easing,
      onStart: params.onStart,
      onComplete: params.onComplete,
      onUpdate: (values) => {
        this._ball.place(values);
        this._rotationContent.rotation = values.rotation;
        onUpdate?.(values);
      },
    });
  }

  protected rollTo(target: Point, distancePerTurn: number, params: MoveParams): Running {
    const { x, y } = this._ball;
    const rotation = this.getRotation({ x: target.x - x, y: target.y - y }, distancePerTurn);
    const from = { x, y, rotation: this._rotationContent.rotation };
    return this.moveBall(from, { x: target.x, y: target.y, rotation }, params);
  }

  protected activate(): void {
    this._ball.visible = true;
  }

  protected deactivate(): void {
    this._ball.visible = false;
  }

  protected getRotation(delta: Point, distancePerTurn: number): number {
    const direction = delta.x < 0 ? -1 : 1;
    const turns = Math.hypot(delta.x || 0.05, delta.y) / distancePerTurn;
    return this._rotationContent.rotation + 2 * Math.PI * direction * turns;
  }

  protected getRandom(from: number, to: number): number {
    return from + Math.random() * (to - from);
  }

  protected swapSides(): void {
    this.update.side = this.update.side === 'left' ? 'right' : 'left';
  }

  protected stopTween(): void {
    this._tween?.stop();
  }

  protected stopSpecialTween(): void {
    this._specialTween?.stop();
  }

  protected stopBeforeSpecialTween(): void {
    if (this._stopBeforeSpecialTween) this._beforeSpecialTween?.stop();
  }

  protected stopBallVisibilityTween(): void {
    this._ballVisibilityTween?.stop();
  }

  /** Schedules what the animation shows after an event. Only the last scheduled function is called. */
  protected follow(ms: number, work: () => void): void {
    this._specialCompleteTimeoutId?.stop();
    this._specialCompleteTimeoutId = this.clock.wait(ms, work);
  }

  protected placeActionInfoNextToBall(point: Point, offset = 0): void {
    const info = this.scene.actionInfo;
    if (!info) return;
    const icon = info.videoIcon.videoIconContainer.x;
    const x = this.update.side === 'left' ? point.x - icon - 80 - offset : point.x - icon - 30 + offset;
    info.updateTweens({ x, y: point.y });
  }

  protected getNormalizedValueInRange(...[value, start, end, outStart, outEnd, factor]: Profile): number {
    return mapped(value, start, end, outStart, outEnd) * factor;
  }

  protected getNormalizedSinValueInRange(...[value, start, end, outStart, outEnd, factor]: Profile): number {
    return Math.sin(mapped(value, start, end, outStart, outEnd)) * factor;
  }

  protected getNormalizedQuadraticValueInRange(...[value, start, end, outStart, outEnd, factor]: Profile): number {
    return mapped(value, start, end, outStart, outEnd) ** 2 * factor;
  }

  protected fadeOutBall(): void {
    this._ballVisibilityTween = this.clock.animate(
      this._ball,
      { alpha: 1 },
      { alpha: 0 },
      { duration: 500, easing: quadraticOut },
    );
  }
}

type Profile = [value: number, start: number, end: number, outStart: number, outEnd: number, factor: number];

/**
 * Converts a value from one range to another. If the first range is empty, as in a vertical move, returns the start of
 * the second.
 */
const mapped = (value: number, start: number, end: number, outStart: number, outEnd: number): number =>
  start === end ? outStart : outStart + ((value - start) / (end - start)) * (outEnd - outStart);
