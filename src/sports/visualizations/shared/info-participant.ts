import { backInOut } from '../scene/easing';
import type { Running } from '../scene/frame-clock';
import { Container } from '../scene/nodes';
import { Text } from '../scene/text';
import { enter } from './info-entrance';
import type { ActionInfoConfig, ActionInfoText, VisualizationsHost } from './visualization.model';

export const PARTICIPANT_WIDTH = 200;
const HEIGHT = 50;
/** Letters that reach below the line would touch what stands under the name. */
const LIFT = 3;
const MS_PER_PIXEL = 20;
const PAUSE = 2000;

/** Whose action it is. A name too long for its place beside the action scrolls. */
export class InfoParticipant extends Container {
  private host!: VisualizationsHost;
  private readonly text = new Text({ size: 20, weight: 'normal', color: '#FFC400', lineHeight: 16 });
  private scroll?: Running;
  private tween?: Running;

  initialize({ visualizationsManager }: { visualizationsManager: VisualizationsHost }): this {
    this.host = visualizationsManager;
    this.visible = false;
    this.text.y = -LIFT;
    return this.add(this.text);
  }

  get participantWidth(): number {
    return Math.min(PARTICIPANT_WIDTH, this.text.width);
  }

  get height(): number {
    return this.text.height;
  }

  setTexts({ yOffset = 0 }: ActionInfoText, type: ActionInfoConfig['type'], side: string): void {
    const { left, right } = this.host.updateData.participants;
    this.text.set(side === 'right' ? right : left);
    this.text.x = 0;
    this.scroll?.stop();
    this.x = 0;
    if (type === 'moving') {
      this.clip = new Path2D();
      this.clip.rect(0, -LIFT, PARTICIPANT_WIDTH, HEIGHT);
      this.#arrange(side);
    } else {
      this.clip = undefined;
      this.text.x = -this.text.width / 2;
    }
    this.y = yOffset - this.text.height / 2;
    this.visible = true;
  }

  updateTween(type: ActionInfoConfig['type']): void {
    this.stopTween();
    this.tween = enter(this, this.host, type, -30);
  }

  stopTween(): void {
    this.tween?.stop();
  }

  #arrange(side: string): void {
    const free = PARTICIPANT_WIDTH - this.text.width;
    if (free < 0) this.#scrollTo(free);
    else if (side !== 'right') this.text.x = free;
  }

  #scrollTo(end: number): void {
    const { clock } = this.host;
    this.scroll = clock.animate(this.text, { x: 0 }, { x: end }, {
      delay: PAUSE,
      duration: -end * MS_PER_PIXEL,
      onComplete: () => {
        this.scroll = clock.animate(this.text, { x: end }, { x: 0 }, {
          delay: PAUSE,
          duration: 1000,
          easing: backInOut,
          onComplete: () => this.#scrollTo(end),
        });
      },
    }); // prettier-ignore
  }
}
