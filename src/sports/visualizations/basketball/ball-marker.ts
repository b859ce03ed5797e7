import { quadraticOut } from '../scene/easing';
import type { FrameClock, Running } from '../scene/frame-clock';
import { type Container, type Point, Shape } from '../scene/nodes';

/** A blinking mark on the basketball court, at the place from which the ball is thrown. */
export class BallMarker {
  private clock!: FrameClock;
  private tween?: Running;
  private readonly shape = new Shape((pen) => {
    pen.fillStyle = 'rgb(0 255 0 / 50%)';
    pen.beginPath();
    pen.ellipse(0, 5, 8, 5, 0, 0, 2 * Math.PI);
    pen.fill();
  });

  initialize({ clock, container }: { clock: FrameClock; container: Container }): void {
    this.clock = clock;
    this.shape.alpha = 0;
    container.addBehind(this.shape);
  }

  show(position: Point): void {
    this.stopTween();
    this.shape.place(position);
    const timing = { duration: 500, easing: quadraticOut, repeat: 'restart' } as const;
    this.tween = this.clock.animate(this.shape, { alpha: 0 }, { alpha: 1 }, timing);
  }

  hide(): void {
    this.stopTween();
    this.tween = this.clock.animate(this.shape, { alpha: 1 }, { alpha: 0 }, { duration: 500, easing: quadraticOut });
  }

  kill(): void {
    this.stopTween();
    this.shape.alpha = 0;
  }

  stopTween(): void {
    this.tween?.stop();
  }
}
