import { watchSight } from '../../../ui/lists/watch-sight';
import { wantsLittleMotion } from '../../../ui/views/little-motion';
import { bounceOut } from '../scene/easing';
import { FrameClock } from '../scene/frame-clock';
import { Container, drawWith, forgetDrawings } from '../scene/nodes';
import { scenes } from './scenes';
import { pictureSize, type SportName, sports } from './sports';
import {
  NO_SCORE,
  type Pair,
  type ParticleEffectOfScene,
  type VisualizationEvent,
  type VisualizationsHost,
  type VisualizationUpdate,
} from './visualization.model';
import { SETTLING_TIME, type VisualizationScene } from './visualization-scene';

/**
 * Maximum number of canvas pixels per pixel of the scene. A higher resolution would look the same, but take longer to
 * draw.
 */
const MOST_DOTS = 2;
/**
 * Maximum time in ms by which one frame advances the animation. Without this limit, the ball would jump after a long
 * delay.
 */
const LONGEST_FRAME = 100;
/**
 * With reduced motion, an event is a still picture. It shows the text and the drawing as they look after this many
 * milliseconds of their animation.
 */
const WORDS_SHOWN = 2000;
const DRAWING_SHOWN = 500;

class Stage extends Container {
  onAssetsLoaded?: () => void;
  emit(_event: 'assetsLoaded'): void {
    this.onAssetsLoaded?.();
  }
}

const isSamePair = (one: Pair = NO_SCORE, other: Pair = NO_SCORE): boolean =>
  one[0] === other[0] && one[1] === other[1];

/** Draws the animation of one match on a canvas of its own. */
export class VisualizationsManager implements VisualizationsHost {
  readonly clock = new FrameClock();
  readonly baseUrl: string;
  readonly sportName: SportName;
  readonly surfaceName: string;
  readonly layout;
  readonly renderer = document.createElement('canvas');
  readonly stage = new Stage();
  readonly mainContainer = new Container();
  readonly screenCenter;
  readonly prefersReducedMotion = wantsLittleMotion();
  /** Rejects when the scene's code or its pitch can't be loaded. */
  readonly ready: Promise<void>;
  shownScale = 1;
  isDestroyed = false;
  visualization?: VisualizationScene;
  particles?: ParticleEffectOfScene;
  updateData: VisualizationUpdate = {
    actionName: '',
    participants: { left: '', right: '' },
    score: NO_SCORE,
    periodScore: NO_SCORE,
    hasSide: false,
  };
  private readonly pen;
  private readonly size;
  private readonly drawings: { advance(ms: number): void }[] = [];
  private stopWatching?: () => void;
  private sizeWatcher?: ResizeObserver;
  private frame = 0;
  private sleep?: ReturnType<typeof setTimeout>;
  private lastFrame?: number;
  private readonly redraw = () => {
    if (document.hidden) return;
    forgetDrawings();
    this.#draw();
  };

  constructor(parts: { baseUrl: string; container: HTMLElement; sportName: SportName; surfaceName?: string }) {
    this.baseUrl = parts.baseUrl;
    this.sportName = parts.sportName;
    this.surfaceName = parts.surfaceName ?? '';
    this.layout = sports[parts.sportName];
    this.size = pictureSize(parts.sportName);
    const { width, height } = this.size;
    this.screenCenter = { x: width / 2, y: height / 2 };
    this.stage.place(this.screenCenter);
    this.mainContainer.place({ x: -width / 2, y: -height / 2 + this.layout.marginTop });
    this.stage.add(this.mainContainer);
    this.renderer.style.cssText = `display: block; width: 100%; height: auto; aspect-ratio: ${width} / ${height}`;
    this.pen = this.renderer.getContext('2d', { alpha: false });
    // Hidden from screen readers, because the scoreboard contains the important information as text.
    this.renderer.ariaHidden = 'true';
    document.addEventListener('visibilitychange', this.redraw);
    this.ready = this.#load(parts.container);
  }

  update({ event, actionName }: { event: VisualizationEvent; actionName: string }): void {
    const { type, score, periodScore = NO_SCORE, periodName, gameScore, setScore, server, participants } = event;
    const side = event.side === 2 ? 'right' : 'left';
    const before = this.updateData;
    const isRepeat =
      type === before.type &&
      side === before.side &&
      periodName === before.periodName &&
      isSamePair(score, before.score) &&
      isSamePair(periodScore, before.periodScore) &&
      isSamePair(gameScore, before.gameScore) &&
      isSamePair(setScore, before.setScore);
    if (isRepeat) return;
    this.updateData = {
      type,
      actionName,
      periodName,
      participants: { left: participants.home, right: participants.away ?? '' },
      score,
      periodScore,
      side,
      hasSide: event.side === 1 || event.side === 2,
      ...(gameScore && { gameScore }),
      ...(setScore && { setScore }),
      ...(server && { server }),
    };
    this.visualization?.changeAction();
  }

  changeDemoAction(): void {
    this.visualization?.demo();
  }

  play(drawing: { advance(ms: number): void }): void {
    this.drawings.push(drawing);
  }

  settle(): void {
    this.clock.tick(SETTLING_TIME);
    this.clock.tick(WORDS_SHOWN);
    for (const drawing of this.drawings) drawing.advance(DRAWING_SHOWN);
    this.#draw();
    // Without this second call, some pictures would stay blurred. `Picture.draw` makes a picture sharp only after its
    // size has stopped changing.
    this.#draw();
  }

  destroy(): void {
    this.isDestroyed = true;
    document.removeEventListener('visibilitychange', this.redraw);
    this.stopWatching?.();
    this.sizeWatcher?.disconnect();
    this.#pause();
    this.clock.clear();
    this.drawings.length = 0;
    this.stage.children.length = 0;
    this.particles = undefined;
    this.renderer.remove();
    // Without a size, the canvas frees its memory immediately instead of at the next garbage collection.
    this.renderer.width = this.renderer.height = 0;
  }

  async #load(container: HTMLElement): Promise<void> {
    const Scene = await scenes[this.sportName]();
    if (this.isDestroyed) return;
    this.stage.onAssetsLoaded = () => this.#show(container);
    this.visualization = new Scene();
    await this.visualization.initialize({ visualizationsManager: this });
  }

  #show(container: HTMLElement): void {
    container.append(this.renderer);
    this.#fit();
    if (globalThis.ResizeObserver) {
      this.sizeWatcher = new ResizeObserver(() => this.renderer.clientWidth && this.#fit());
      this.sizeWatcher.observe(this.renderer);
    }
    if (this.prefersReducedMotion) return;
    this.clock.animate(this.stage, { scale: 0 }, { scale: 1 }, { duration: 2000, easing: bounceOut });
    // Pauses the animation while it is scrolled off-screen or on a hidden slide. On a hidden page, browsers don't
    // request frames anyway.
    if (globalThis.IntersectionObserver) {
      this.stopWatching = watchSight(this.renderer, (sight) => (sight.isIntersecting ? this.#run() : this.#pause()));
    } else this.#run();
  }

  #run(): void {
    if (this.frame || this.isDestroyed) return;
    const next = (now: number) => {
      // Pauses the animation while something covers the whole page, such as the phone's betslip. No event reports this,
      // so every frame checks for it.
      if (this.renderer.closest('[inert]')) {
        this.#pause();
        this.sleep = setTimeout(() => this.#run(), 300);
        return;
      }
      this.frame = requestAnimationFrame(next);
      this.#step(Math.min(LONGEST_FRAME, now - (this.lastFrame ?? now)));
      this.lastFrame = now;
    };
    this.frame = requestAnimationFrame(next);
  }

  #pause(): void {
    clearTimeout(this.sleep);
    cancelAnimationFrame(this.frame);
    this.frame = 0;
    this.lastFrame = undefined;
  }

  #step(ms: number): void {
    this.clock.tick(ms);
    for (const drawing of this.drawings) drawing.advance(ms);
    this.particles?.update();
    this.#draw();
  }

  /** Adapts the canvas's resolution to the number of screen pixels that the animation covers. */
  #fit(): void {
    const { renderer, size } = this;
    this.shownScale = renderer.clientWidth / size.width || 1;
    const width = Math.round(size.width * Math.min(this.shownScale * devicePixelRatio, MOST_DOTS));
    if (this.isDestroyed || width === renderer.width) return;
    renderer.width = width;
    renderer.height = Math.round((width * size.height) / size.width);
    this.#draw();
  }

  #draw(): void {
    const { pen, renderer, size } = this;
    if (!pen) return;
    const scale = renderer.width / size.width;
    drawWith(scale);
    pen.setTransform(scale, 0, 0, scale, 0, 0);
    pen.globalAlpha = 1;
    pen.fillStyle = '#302F2B';
    pen.fillRect(0, 0, size.width, size.height);
    this.stage.render(pen);
  }
}
