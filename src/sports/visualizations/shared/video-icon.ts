import { quadraticOut } from '../scene/easing';
import type { Running } from '../scene/frame-clock';
import { Container, Shape } from '../scene/nodes';
import { Skeleton } from '../scene/skeleton';
import type { Text } from '../scene/text';
import type { ActionInfoConfig, VisualizationsHost } from './visualization.model';

const SIZE = 100;
/** Pixels from the edge of an event's name to the middle of the icon beside it. */
const GAP = 85;

/**
 * Clips an icon's drawing to its frame. Clipping to a plain rectangle is much faster than to a rounded one, and the
 * frame's outline covers the corners.
 */
const cut = (): Path2D => {
  const path = new Path2D();
  path.rect(7, 7, 86, 86);
  return path;
};
const frame = (): Path2D => {
  const path = new Path2D();
  path.roundRect(6, 6, 88, 88, 7);
  return path;
};

/** A small animated icon in a frame beside the event's text. It repeats endlessly. */
export class VideoIcon {
  readonly videoIconContainer = new Container();
  private readonly host: VisualizationsHost;
  private readonly infoText: Text;
  private readonly place = new Container();
  private drawing?: Skeleton;
  private tween?: Running;

  constructor({ visualizationsManager, infoText }: { visualizationsManager: VisualizationsHost; infoText: Text }) {
    this.host = visualizationsManager;
    this.infoText = infoText;
    const outline = frame();
    this.place.clip = cut();
    const backdrop = new Shape((pen) => {
      pen.fillStyle = 'rgb(0 0 0 / 30%)';
      pen.fill(outline);
    });
    const border = new Shape((pen) => {
      pen.strokeStyle = '#FFC400';
      pen.lineWidth = 5;
      pen.stroke(outline);
    });
    this.videoIconContainer.add(backdrop, this.place, border);
    this.videoIconContainer.visible = false;
    this.host.play({ advance: (ms) => this.videoIconContainer.visible && this.drawing?.advance(ms) });
  }

  update({ videoIcon, videoIconUnturned, type }: ActionInfoConfig, side: string): void {
    this.place.children.length = 0;
    this.drawing = undefined;
    const data = videoIcon === undefined ? undefined : this.host.visualization?.loadedResources.drawing(videoIcon);
    this.videoIconContainer.visible = data !== undefined;
    this.videoIconContainer.place({ x: -SIZE / 2, y: -SIZE / 2 });
    if (!data) return;

    this.drawing = new Skeleton(data);
    for (const slot of data.slots) this.drawing.setAttachment(slot, slot);
    this.drawing.setAnimation('loop', true);
    this.place.add(this.drawing);
    if (side === 'right' && !videoIconUnturned) {
      this.drawing.scaleX = -1;
      this.drawing.x = SIZE;
    }
    if (type === 'moving' && side) {
      const shift = this.infoText.width / 2 + GAP;
      this.videoIconContainer.x += side === 'left' ? shift : -shift;
    }
  }

  updateTween(): void {
    const timing = { duration: 1000, delay: 500, easing: quadraticOut };
    this.tween = this.host.clock.animate(this.videoIconContainer, { alpha: 0 }, { alpha: 1 }, timing);
  }

  stopTween(): void {
    this.tween?.stop();
    this.videoIconContainer.alpha = 1;
  }
}
