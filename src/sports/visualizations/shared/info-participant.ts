import type { Running } from '../scene/frame-clock';
import { Container } from '../scene/nodes';
import { Text } from '../scene/text';
import { enter } from './info-entrance';
import type { ActionInfoConfig, ActionInfoText, VisualizationsHost } from './visualization.model';

const SIZE = 20;
/** The height of the smallest letters in the app, in pixels of the page. */
const LEAST_SIZE = 11;
/**
 * In a small picture the team's or player's name is enlarged by up to this factor. Any larger, it would outgrow the
 * event's name.
 */
const MOST_ZOOM = 1.5;
/** How wide a team's or player's name may be, in pixels: beside an event, and in the middle of the pitch. */
const WIDTHS = { moving: 260, central: 520 };
/** Lifts a name by this many pixels: letters that reach below its line would touch the text under it. */
const LIFT = 3;

/**
 * The name of the team or player that the shown event belongs to. In a small picture it stays large enough to be read.
 */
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
    text.cutWidth = WIDTHS[type];
    text.set(side === 'right' ? right : left);
    text.x = type === 'moving' ? 0 : -this.participantWidth / 2;
    this.x = 0;
    // An enlarged name grows upward, away from the other words.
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
