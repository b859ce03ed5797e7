/*
 * Lays out and animates the caption of a match event, either in the middle of the pitch or beside
 * the place of the event. `showInfo` stores the configuration and side, fills the texts, computes
 * a target point from their sizes and hands it to `updateTweens`, which starts the movement. For
 * "moving" texts, computing the target also fills `box`, which the dark box, the lines and the
 * clamping at the edges read. The ball's code can call `updateTweens` again with a new point,
 * which relies on the state left by the last `showInfo`.
 */
import { backOut, quadraticOut } from '../scene/easing';
import type { Running } from '../scene/frame-clock';
import { type Container, type Point, Shape } from '../scene/nodes';
import { Text } from '../scene/text';
import { InfoParticipant } from './info-participant';
import { InfoScore, SCORE_HEIGHT } from './info-score';
import { VideoIcon } from './video-icon';
import type { ActionInfoConfig, ActionInfoOfScene, VisualizationsHost } from './visualization.model';

const PADDING = 10;
const LINE_GAP = 20;
/** Minimum distance in pixels between the text and the left and right edge of the animation. */
const EDGE = 6;
/** Half the width of the animated icon beside an event's name, in pixels. */
const ICON_REACH = 46;

/** The text over the match animation that describes an event: its name, the team or player, and the score. */
export class ActionInfo implements ActionInfoOfScene {
  readonly videoIcon: VideoIcon;
  /** The side to which the event belongs. Empty if it belongs to neither. */
  side: 'left' | 'right' | '' = '';
  /**
   * Kept after `showInfo`, because later calls of `updateTweens` pass just a point. While it is
   * unset, those calls do nothing.
   */
  infoData?: ActionInfoConfig;
  private readonly host: VisualizationsHost;
  private readonly container: Container;
  private readonly infoText = new Text({ size: 30, weight: 'bold', color: '#FFFFFF', lineHeight: 25 });
  private readonly participant: InfoParticipant;
  private readonly score: InfoScore;
  /**
   * Position and size of the dark box behind the text. Only texts of the type "moving" have this box, and a vertical
   * line of the same height next to it.
   */
  private box = { top: 0, bottom: 0, left: 0, width: 0 };
  private readonly darkBox = new Shape((pen) => {
    pen.fillStyle = 'rgb(16 16 16 / 50%)';
    pen.fillRect(this.box.left, this.box.top, this.box.width, this.box.bottom - this.box.top);
  });
  private readonly leftLine = this.#line(-1);
  private readonly rightLine = this.#line(1);
  private tweens: Running[] = [];
  private fading?: Running;

  constructor(parts: { visualizationsManager: VisualizationsHost; infoContainer: Container }) {
    this.host = parts.visualizationsManager;
    this.container = parts.infoContainer;
    this.participant = new InfoParticipant().initialize(parts);
    this.score = this.addScore().initialize(parts);
    this.videoIcon = new VideoIcon({ visualizationsManager: this.host, infoText: this.infoText });
    this.container.add(this.darkBox, this.infoText, this.participant, this.score);
    this.container.add(this.leftLine, this.rightLine, this.videoIcon.videoIconContainer);
    this.container.visible = false;
  }

  showInfo(config: ActionInfoConfig, side: string | undefined, actionName: string): void {
    const { updateData } = this.host;
    this.side = side?.includes('right') ? 'right' : side?.includes('left') ? 'left' : '';
    this.infoData = config;
    this.fading?.stop();
    this.container.visible = true;
    this.container.alpha = 1;
    this.container.scale = config.scale;

    const isMoving = config.type === 'moving';
    // The text is aligned towards its vertical line: to the right for the left side, and to the
    // left for the right side. Alignment and wrap width must be set before `set`, which uses both
    // to lay out the lines.
    this.infoText.align = !isMoving || !this.side ? 'center' : this.side === 'left' ? 'right' : 'left';
    this.infoText.wrapWidth = isMoving ? 300 : Infinity;
    this.infoText.set(updateData.type === 'period' ? (updateData.periodName ?? actionName) : actionName);
    // Hidden first, so that a text missing from `visibleTexts` doesn't stay visible from the
    // previous event.
    this.infoText.visible = this.participant.visible = false;
    this.score.hide();
    for (const text of config.visibleTexts) {
      if (text.type === 'info') {
        this.infoText.place({ x: -this.infoText.width / 2, y: (text.yOffset ?? 0) - this.infoText.height / 2 });
        this.infoText.visible = true;
      } else if (text.type === 'participant') {
        this.participant.setTexts(text, config, this.side);
        this.participant.visible = this.side !== '' && updateData.hasSide;
      } else this.score.setTexts(text, config.type, this.side);
    }
    // Must come before the target is computed, because the layout beside the event depends on
    // whether the icon is visible.
    this.videoIcon.update(config, this.side);
    this.darkBox.visible = isMoving;
    this.leftLine.visible = isMoving && this.side === 'right';
    this.rightLine.visible = isMoving && this.side === 'left';
    this.updateTweens(isMoving ? this.#targetBeside(config) : this.#targetInTheMiddle(config));
  }

  /**
   * Shows the event's name and score. The ball's animation calls this at the right moment, for example when a shot
   * lands.
   */
  show(): void {
    this.container.visible = true;
    if (this.score.visible && this.score.isScoreChanged) this.score.scoreChangeTween?.();
  }

  hideInfo(): void {
    this.container.visible = false;
  }

  smoothsHide(): void {
    this.fading?.stop();
    this.fading = this.host.clock.animate(
      this.container,
      { alpha: 1 },
      { alpha: 0 },
      { duration: 1000, onComplete: () => this.hideInfo() },
    );
  }

  /**
   * Restarts the animations towards a new target. A "moving" text glides there from its current
   * position, while a central one is placed at once and then shrinks from scale 3 to its own
   * scale.
   */
  updateTweens(target: Point): void {
    const config = this.infoData;
    if (!config) return;
    const { clock } = this.host;
    const { container, infoText } = this;
    // A fade that kept running would go on lowering the opacity and finally hide the new text.
    this.fading?.stop();
    container.alpha = 1;
    for (const tween of this.tweens) tween.stop();
    this.score.updateTween(config.type);
    this.participant.updateTween(config.type);
    this.videoIcon.stopTween();
    if (config.type === 'moving') {
      const { x, y } = this.#insidePicture(target, config.scale);
      this.tweens = [
        clock.animate(container, { x: container.x, y: container.y }, { x, y }, { duration: 300 }),
        clock.animate(infoText, { alpha: 0 }, { alpha: 1 }, { duration: 200 }),
      ];
      return;
    }
    container.place(target);
    const textY = infoText.y;
    // Both animations end together after 1500 ms: the container needs 500 + 1000, and the name,
    // which rises by 30 pixels, needs 1000 + 500.
    this.tweens = [
      clock.animate(
        container,
        { alpha: 0, scale: 3 },
        { alpha: 1, scale: config.scale },
        { duration: 1000, delay: 500, easing: backOut },
      ),
      clock.animate(
        infoText,
        { alpha: 0, y: textY + 30 },
        { alpha: 1, y: textY },
        { duration: 500, delay: 1000, easing: quadraticOut },
      ),
    ];
    this.videoIcon.updateTween();
  }

  /**
   * Moves the event's text so that it fits into the animation. Near the edge, long names would otherwise be cut off.
   */
  #insidePicture({ x, y }: Point, scale: number): Point {
    const { left, width } = this.box;
    const icon = this.videoIcon.videoIconContainer;
    // Horizontal extent of the box and, if visible, the icon, relative to the container and not
    // yet scaled.
    const edges = [left, left + width, ...(icon.visible ? [icon.x, icon.x + 2 * ICON_REACH + PADDING] : [])];
    const least = EDGE - Math.min(...edges) * scale;
    const most = 2 * this.host.screenCenter.x - EDGE - Math.max(...edges) * scale;
    // With a box from -110 to 110 and a scale of 0.7, x stays at least 6 + 77 = 83 pixels from
    // either side. If the content is too wide for both limits, the left one wins.
    return { x: Math.max(least, Math.min(most, x)), y };
  }

  /** Overridden for sports that count points, games or sets. */
  protected addScore(): InfoScore {
    // Called from the constructor, so an override can't rely on fields that its own class
    // initializes.
    return new InfoScore();
  }

  #targetInTheMiddle({ scale, position }: ActionInfoConfig): Point {
    const { screenCenter, layout } = this.host;
    // Moves the container up by half the scaled text height, so a name with more lines starts
    // higher.
    const y = screenCenter.y + (position?.y ?? 0) - (this.infoText.height / 2) * scale + layout.centralInfoMarginTop;
    return { x: screenCenter.x, y };
  }

  /**
   * Aligns the participant and score with the name's edge next to the vertical line, measures
   * `box` around the visible texts and returns the container's position. Without a side, it uses
   * the layout of the left side.
   */
  #targetBeside({ scale, position }: ActionInfoConfig): Point {
    const { screenCenter } = this.host;
    const half = this.infoText.width / 2;
    const side = this.side || 'left';
    const offset = position?.[side];
    const isLeft = side === 'left';
    this.participant.x = isLeft ? half - this.participant.participantWidth : -half;
    this.score.x = isLeft ? half - this.score.width : -half;

    const { participant, score, infoText, videoIcon } = this;
    const bottom = score.visible ? score.y + SCORE_HEIGHT : infoText.y + infoText.height;
    // Relies on the participant being above the name and the score below it.
    this.box.top = (participant.visible ? participant : infoText).y - PADDING;
    this.box.bottom = bottom + PADDING;
    const widest = Math.max(
      infoText.width,
      participant.visible ? participant.participantWidth : 0,
      score.visible ? score.width : 0,
    );
    this.box.width = widest + 2 * PADDING;
    // On the left side, a name 200 wide and a participant 260 wide give a box from -170 to 110.
    // The longer text thus grows away from the line, which is at 120.
    this.box.left = isLeft ? half - widest - PADDING : -half - PADDING;

    const reach = videoIcon.videoIconContainer.visible ? ICON_REACH : 0;
    // The icon reaches 46 pixels above and below the origin. A box from -40 to 60 beside it gives
    // a height of 60 + 46 = 106.
    const height = Math.max(this.box.bottom, reach) - Math.min(this.box.top, -reach);
    return {
      x: screenCenter.x + (offset?.x ?? 0) + (isLeft ? -half : half) * scale,
      y: screenCenter.y + (position?.y ?? 0) + (offset?.y ?? 0) - (height / 2) * scale ** 2,
    };
  }

  #line(direction: 1 | -1): Shape {
    return new Shape((pen) => {
      // Read at drawing time, so the line follows the current text width and box. The 10 pixel
      // stroke leaves a gap of 5 pixels to the box: 20 - 10 padding - 5 half stroke.
      const x = direction * (this.infoText.width / 2 + LINE_GAP);
      pen.strokeStyle = '#FFFFFF';
      pen.lineWidth = 10;
      pen.beginPath();
      pen.moveTo(x, this.box.top);
      pen.lineTo(x, this.box.bottom);
      pen.stroke();
    });
  }
}
