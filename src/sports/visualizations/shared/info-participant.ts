import type { Running } from '../scene/frame-clock';
import { Container } from '../scene/nodes';
import { Text } from '../scene/text';
import { enter } from './info-entrance';
import type { ActionInfoConfig, ActionInfoText, VisualizationsHost } from './visualization.model';

const SIZE = 20;
/** The smallest text size in the app, in CSS pixels. */
const LEAST_SIZE = 11;
/**
 * In a small animation, the name of the team or player is enlarged by up to this factor. A larger factor would make the
 * name bigger than the event's text, such as "Gol!".
 */
const MOST_ZOOM = 1.5;
const MOST_WIDTH = { moving: 260, central: 520 };
/** Moves the name up by this many pixels. Otherwise, letters such as "g" would touch the text below. */
const LIFT = 3;

/** The name of the event's team or player. It stays readable when the animation is small. */
export class InfoParticipant extends Container {
  private host!: VisualizationsHost;
  private readonly text = new Text({ size: SIZE, weight: 'normal', color: '#FFC400' });
  private tween?: Running;

  initialize({ visualizationsManager }: { visualizationsManager: VisualizationsHost }): this {
    this.host = visualizationsManager;
    this.visible = false;
    this.text.y = -LIFT;
    return this.add(this.text);
  }

  get participantWidth(): number {
    return this.text.width * this.text.scale;
  }

  setTexts({ yOffset = 0 }: ActionInfoText, { type, scale }: ActionInfoConfig, side: string): void {
    const { text, host } = this;
    const { left, right } = host.updateData.participants;
    text.scale = Math.min(MOST_ZOOM, Math.max(1, LEAST_SIZE / (SIZE * scale * host.shownScale)));
    text.cutWidth = MOST_WIDTH[type];
    text.set(side === 'right' ? right : left);
    text.x = type === 'moving' ? 0 : -this.participantWidth / 2;
    this.x = 0;
    // An enlarged name grows upwards, so that it doesn't cover the text below.
    this.y = yOffset + text.height / 2 - text.height * text.scale;
    this.visible = true;
  }

  updateTween(type: ActionInfoConfig['type']): void {
    this.stopTween();
    this.tween = enter(this, this.host, type, -30);
  }

  stopTween(): void {
    this.tween?.stop();
  }
}
