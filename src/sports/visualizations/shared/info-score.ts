import { backInOut } from '../scene/easing';
import type { Running } from '../scene/frame-clock';
import { Container } from '../scene/nodes';
import { Text } from '../scene/text';
import { enter } from './info-entrance';
import type { ActionInfoConfig, ActionInfoText, Pair, VisualizationsHost } from './visualization.model';

/**
 * `point` and `game` are scores within one set, such as 30:15 or 5:4 in tennis. `score` is the score of the whole
 * match, such as 2:1 in sets.
 */
type ScoreKind = 'point' | 'game' | 'score';

export const SCORE_HEIGHT = 40;
const style = { size: 40, weight: 'bold', color: '#FFC400' } as const;

/**
 * One side's number in the score. A new number waits below, where it is clipped, and then rolls up to replace the old
 * one.
 */
class Figure extends Container {
  value = '';
  private to = '';
  readonly current = new Text(style);
  readonly next = new Text(style);

  constructor() {
    super();
    this.next.y = SCORE_HEIGHT;
    this.add(this.current, this.next);
  }

  get width(): number {
    return Math.max(this.current.width, this.next.width);
  }

  prepare(value: string): void {
    this.to = value;
    this.next.set(value);
  }

  /** Shows the new number in its final place, even if its animation was interrupted. */
  arrive(): void {
    this.set(this.to);
  }

  set(value: string): void {
    this.value = this.to = value;
    this.current.set(value);
    this.next.set(value);
    this.y = 0;
  }
}

/** The score that a match animation shows at some events, such as the end of a set. */
export class InfoScore extends Container {
  protected host!: VisualizationsHost;
  private readonly left = new Figure();
  private readonly connector = new Text(style);
  private readonly right = new Figure();
  private kind?: ScoreKind;
  private keptKind?: ScoreKind;
  private roll?: Running;
  private tween?: Running;
  /** Starts the animation of the changed number. Undefined if no number has to be animated. */
  scoreChangeTween?: () => void;

  initialize({ visualizationsManager }: { visualizationsManager: VisualizationsHost }): this {
    this.host = visualizationsManager;
    this.clip = new Path2D();
    this.clip.rect(0, 4, 500, SCORE_HEIGHT);
    this.connector.set(':');
    for (const figure of [this.left, this.right]) figure.set('0');
    this.visible = false;
    return this.add(this.left, this.connector, this.right);
  }

  /** Returns the two numbers of the score, and what they count. */
  protected setScoreData(): { score: Pair; kind: ScoreKind } {
    // Don't use the kind `point` here, because the animation would show the new score too late. For a moment, the
    // animation and the scoreboard above the animation would show different scores.
    return { score: this.host.updateData.score, kind: 'score' };
  }

  /** Read this only once per match event, because a second reading can give a different result. */
  get isScoreChanged(): boolean {
    const isChanged = this.keptKind === 'point' && this.kind === 'point';
    this.keptKind = this.kind;
    return isChanged;
  }

  get width(): number {
    return this.left.width + this.connector.width + this.right.width;
  }

  setTexts({ yOffset = 0 }: ActionInfoText, type: ActionInfoConfig['type'], side: string): void {
    const { score, kind } = this.setScoreData();
    this.kind = kind;
    this.roll?.stop();
    this.scoreChangeTween = undefined;
    const figures = [this.left, this.right] as const;
    for (const figure of figures) figure.arrive();
    const acting = side === 'right' ? 1 : 0;
    // A number whose change is animated keeps its old value until the animation starts. All others change immediately.
    const willRoll =
      type === 'moving' && kind === 'point' && this.keptKind === 'point' && figures[acting].value !== score[acting];
    figures.forEach((figure, i) => {
      if (willRoll && i === acting) figure.prepare(score[i]!);
      else figure.set(score[i]!);
    });
    if (willRoll) this.scoreChangeTween = () => this.#rollUp(figures[acting]);
    if (kind !== 'point') this.keptKind = kind;

    this.connector.x = acting === 0 ? this.left.next.width : this.left.current.width;
    this.right.x = this.connector.x + this.connector.width;
    this.x = -this.connector.x - this.connector.width / 2;
    this.y = yOffset - SCORE_HEIGHT / 2;
    this.visible = true;
  }

  hide(): void {
    this.visible = false;
  }

  updateTween(type: ActionInfoConfig['type']): void {
    this.stopTween();
    this.tween = enter(this, this.host, type, 30);
  }

  stopTween(): void {
    this.tween?.stop();
  }

  #rollUp(figure: Figure): void {
    this.scoreChangeTween = undefined;
    const timing = { duration: 500, delay: 500, easing: backInOut, onComplete: () => figure.arrive() };
    this.roll = this.host.clock.animate(figure, { y: 0 }, { y: -SCORE_HEIGHT }, timing);
  }
}
