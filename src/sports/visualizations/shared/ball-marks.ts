/*
 * Draws three marks for a ball on a canvas: a pulsing ellipse, a shadow and the trail of a shot.
 * Call `initialize` first, because it stores the clock and adds a still invisible shape to the
 * container. After that, `show` and `hide` run tweens on that shape. Each class keeps its latest
 * tween, so that it can stop it before another one changes the same values. The trail also needs
 * `update` for each new point after `show`.
 */
import { quadraticOut } from '../scene/easing';
import type { FrameClock, Running } from '../scene/frame-clock';
import { type Container, type Point, Shape } from '../scene/nodes';

interface Place {
  clock: FrameClock;
  container: Container;
}

const ellipse = (color: string, width: number, height: number, y = 0): Shape =>
  new Shape((pen) => {
    pen.fillStyle = color;
    pen.beginPath();
    pen.ellipse(0, y, width, height, 0, 0, 2 * Math.PI);
    pen.fill();
  });

/** A pulsing circle that marks a place on the pitch: where a decisive shot lands, or where a free kick is taken. */
export class PointingCircle {
  private clock!: FrameClock;
  private readonly shape = ellipse('rgb(16 16 16 / 50%)', 40, 20);
  private tween?: Running;

  initialize({ clock, container }: Place): void {
    this.clock = clock;
    this.shape.alpha = this.shape.scale = 0;
    container.addBehind(this.shape);
  }

  show({ position }: { position: Point }): void {
    this.stopTween();
    this.shape.place(position);
    const timing = { duration: 700, easing: quadraticOut, repeat: 'restart' } as const;
    this.tween = this.clock.animate(this.shape, { alpha: 0.5, scale: 0.5 }, { alpha: 1, scale: 1 }, timing);
  }

  hide(): void {
    this.stopTween();
    // Shrinks from the values that the pulse has reached, which can lie anywhere between 0.5 and
    // 1, so the circle doesn't jump.
    const { alpha, scale } = this.shape;
    const timing = { duration: 1000, easing: quadraticOut };
    this.tween = this.clock.animate(this.shape, { alpha, scale }, { alpha: 0, scale: 0 }, timing);
  }

  stopTween(): void {
    this.tween?.stop();
  }
}

export class BallShadow {
  private clock!: FrameClock;
  private readonly shape = ellipse('rgb(16 16 16 / 30%)', 8, 5, 5);
  private tween?: Running;

  initialize({ clock, container }: Place): void {
    this.clock = clock;
    this.shape.alpha = 0;
    container.addBehind(this.shape);
  }

  show(): void {
    this.#fade(0, 1);
  }

  hide(): void {
    this.#fade(1, 0);
  }

  #fade(from: number, to: number): void {
    this.tween?.stop();
    const timing = { duration: 500, easing: quadraticOut };
    this.tween = this.clock.animate(this.shape, { alpha: from }, { alpha: to }, timing);
  }
}

interface Stroke {
  from: Point;
  to: Point;
  color: string;
  width: number;
  alpha: number;
}

/** The trail of a shot: thin and faint where it began, thicker towards the ball. */
export class BallTrajectory {
  private clock!: FrameClock;
  private strokes: Stroke[] = [];
  private last?: Point;
  private tween?: Running;
  private readonly line = new Shape((pen, alpha) => {
    for (const { from, to, color, width, alpha: own } of this.strokes) {
      // Multiplies both alphas, so the whole trail can fade while its strokes keep their
      // differences.
      pen.globalAlpha = alpha * own;
      pen.strokeStyle = color;
      pen.lineWidth = width;
      pen.beginPath();
      pen.moveTo(from.x, from.y);
      pen.lineTo(to.x, to.y);
      pen.stroke();
    }
  });

  initialize({ clock, container }: Place): void {
    this.clock = clock;
    this.line.alpha = 0;
    container.addBehind(this.line);
  }

  show({ x, y }: Point): void {
    this.kill();
    this.last = { x, y };
    this.tween = this.clock.animate(this.line, { alpha: 0 }, { alpha: 1 }, { duration: 500, easing: quadraticOut });
  }

  update({ x, y }: Point, color: string, widthStep: number, alphaStep: number): void {
    // Points are ignored before `show` and after `kill`, because a stroke needs a starting point.
    if (!this.last) return;
    const count = this.strokes.length;
    const to = { x, y };
    // `count` excludes the new stroke, so the first one has alpha 0 and width 1. With a
    // `widthStep` of 10 and an `alphaStep` of 20, the 11th has alpha 0.5 and width 2. Alpha stops
    // at 1, but the width keeps growing.
    const alpha = Math.min(1, count / alphaStep);
    this.strokes.push({ from: this.last, to, color, width: count / widthStep + 1, alpha });
    this.last = to;
  }

  hide(): void {
    this.tween?.stop();
    // The strokes must stay until the fade ends, or the trail would vanish at once.
    const timing = { duration: 500, easing: quadraticOut, onComplete: () => this.kill() };
    this.tween = this.clock.animate(this.line, { alpha: 1 }, { alpha: 0 }, timing);
  }

  kill(): void {
    this.tween?.stop();
    this.strokes = [];
    this.last = undefined;
  }
}
