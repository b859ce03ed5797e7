/*
 * Draws a half-transparent polygon over the pitch and animates its opacity and horizontal scale
 * together. `initialize` has to run first, because the drawing function and the tweens both read
 * the host it stores. It also sets both values to 0, so the shape starts closed, and `show` and
 * `hide` then move them to 1 or back to 0.
 */
import { quadraticOut } from '../scene/easing';
import type { Running } from '../scene/frame-clock';
import { type Container, Shape } from '../scene/nodes';
import type { VisualizationsHost } from './visualization.model';

type Corner = readonly [x: number, y: number];

/** The corners of each sport's pitch, clockwise from the upper left. The backdrop covers exactly this area. */
const CORNERS: Partial<Record<string, readonly Corner[]>> = {
  football: [[129, 11], [534, 11], [622, 191], [41, 191]],
  tennis: [[108, 20], [554, 20], [664, 224], [0, 224]],
  basketball: [[92, 0], [571, 0], [663, 244], [0, 244]],
  volleyball: [[124, 70], [534, 70], [625, 254], [34, 254]],
}; // prettier-ignore

/** The backdrop that darkens the pitch behind a message. It opens sideways from the middle. */
export class ActionBackground extends Shape {
  private host!: VisualizationsHost;
  private tween?: Running;

  constructor() {
    super((pen) => {
      const { screenCenter, layout, sportName } = this.host;
      const corners = CORNERS[sportName];
      if (!corners) return;
      pen.fillStyle = 'rgb(48 47 43 / 50%)';
      pen.beginPath();
      // Corners are relative to the screen's center, so that scaling happens around the middle.
      // After `beginPath`, the first `lineTo` acts as a `moveTo`.
      for (const [x, y] of corners) pen.lineTo(x - screenCenter.x, y - layout.marginTop - screenCenter.y);
      pen.fill();
    });
  }

  initialize({
    visualizationsManager,
    container,
  }: {
    visualizationsManager: VisualizationsHost;
    container: Container;
  }) {
    this.host = visualizationsManager;
    this.alpha = 0;
    this.scaleX = 0;
    container.add(this);
  }

  show(): void {
    this.#open(1, 750);
  }

  hide(): void {
    this.#open(0, 500);
  }

  #open(share: number, duration: number): void {
    this.tween?.stop();
    // Starting from the current values lets `hide` reverse a half-opened backdrop without a jump.
    const { alpha, scaleX } = this;
    const to = { alpha: share, scaleX: share };
    this.tween = this.host.clock.animate(this, { alpha, scaleX }, to, { duration, easing: quadraticOut });
  }
}
