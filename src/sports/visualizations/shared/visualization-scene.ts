import type { Running } from '../scene/frame-clock';
import { Container, Sprite, type Picture } from '../scene/nodes';
import { ParticleLayer } from '../scene/particles';
import { loadPicture } from '../scene/pictures';
import { Skeleton, type SkeletonData } from '../scene/skeleton';
import { loadFont } from '../scene/text';
import { ActionBackground } from './action-background';
import { ActionInfo } from './action-info';
import type {
  ActionConfig,
  ActionTable,
  LoadedResources,
  SceneOfHost,
  Side,
  VisualizationsHost,
} from './visualization.model';

/** Milliseconds from an event until it is shown. If further events arrive in this time, only the last one is shown. */
export const SETTLING_TIME = 100;

class Resources implements LoadedResources {
  readonly pictures = new Map<string, Picture>();
  readonly drawings = new Map<string, SkeletonData>();
  picture = (name: string) => this.pictures.get(name);
  drawing = (name: string) => this.drawings.get(name);
}

/** An event of a sport's demo, and the side to which the event belongs. */
export type DemoStep = readonly [type: string, side?: 'L' | 'R'];

/**
 * The animation of one sport: the pitch, the events on it and their texts. Subclasses add the sport's events and the
 * movements of its ball.
 */
export abstract class VisualizationScene implements SceneOfHost {
  abstract readonly _config: { actions: ActionTable };
  /** The name of the sport's default pitch, such as "green" for football. `surfaceName` can select another pitch. */
  protected abstract _currentFieldType: string;

  readonly loadedResources = new Resources();
  readonly gameplayContainer = new Container();
  readonly actionsContainer = new Container();
  actionInfo?: ActionInfo;
  configAction?: ActionConfig;
  randomVerticalSide: '1' | '2' = '1';
  protected visualizationsManager!: VisualizationsHost;
  protected _gameplay?: { changeAction(): void };
  protected _demoIndex = 0;
  private readonly field = new Container();
  private readonly watermark = new Container();
  private readonly backgroundLayer = new Container();
  private readonly particles = new ParticleLayer();
  protected readonly infoLayer = new Container();
  private readonly background = new ActionBackground();
  private readonly loading: Promise<unknown>[] = [];
  private skeleton?: Skeleton;
  private isLoaded = false;
  private scheduledAt?: number;
  private fading?: Running;

  async initialize({ visualizationsManager }: { visualizationsManager: VisualizationsHost }): Promise<void> {
    this.visualizationsManager = visualizationsManager;
    const { mainContainer, screenCenter, layout, surfaceName } = visualizationsManager;
    const { x, y } = screenCenter;
    this.watermark.place({ x, y: y + layout.watermarkMarginTop });
    this.actionsContainer.place({ x, y: y - layout.marginTop / 2 });
    for (const layer of [this.backgroundLayer, this.particles, this.infoLayer]) layer.place(screenCenter);
    mainContainer.add(this.field, this.watermark, this.backgroundLayer, this.actionsContainer);
    mainContainer.add(this.gameplayContainer, this.particles, this.infoLayer);
    if (surfaceName) this._currentFieldType = surfaceName;
    this.loadAssetsAddons();
    await Promise.allSettled([loadFont(), ...this.loading]);
    if (visualizationsManager.isDestroyed) return;
    // An animation without a pitch would be useless. Anything else that fails to load is left out.
    if (!this.loadedResources.picture('field')) throw new Error(`no pitch for ${visualizationsManager.sportName}`);
    this.#build();
  }

  changeAction(): void {
    const { updateData, clock } = this.visualizationsManager;
    this.configAction = this._config.actions[updateData.type ?? ''];
    if (!this.isLoaded || !this.configAction) return;
    this.skeleton?.clearAttachments();
    // `clock` stands still while the animation isn't visible. Events that arrive in that time need only one call of
    // `#apply`, which will show the latest event.
    if (this.scheduledAt === clock.now) return;
    this.scheduledAt = clock.now;
    clock.wait(SETTLING_TIME, () => this.#apply());
    if (this.visualizationsManager.prefersReducedMotion) this.visualizationsManager.settle();
  }

  demo(): void {}

  /** Fades out the drawing and the text of the current event. */
  clearAction(): void {
    this.fading?.stop();
    this.fading = this.visualizationsManager.clock.animate(
      this.actionsContainer,
      { alpha: 1 },
      { alpha: 0 },
      { duration: 1000, onComplete: () => this.hideAction() },
    );
    this.actionInfo?.smoothsHide();
  }

  hideAction(): void {
    this.actionsContainer.visible = false;
  }

  showAction(): void {
    this.actionsContainer.visible = true;
  }

  /**
   * This side becomes part of the animation's name, as in "attack_left". Usually it is the team's own side, but for a
   * corner it is the end of the pitch where the corner is taken.
   */
  getSide(): Side | undefined {
    const { side } = this.visualizationsManager.updateData;
    if (!this.configAction?.swapSides) return side;
    return side === 'left' ? 'right' : 'left';
  }

  getRandomVerticalSide(): '1' | '2' {
    return Math.random() < 0.5 ? '1' : '2';
  }

  protected loadAssetsAddons(): void {
    this.addPicture('field', `assets/gfx/${this.visualizationsManager.sportName}/field/${this._currentFieldType}.svg`);
    this.addPicture('watermark', 'assets/gfx/logo-watermark.svg');
  }

  protected addPicture(name: string, path: string): void {
    const loaded = loadPicture(this.visualizationsManager.baseUrl + path);
    this.loading.push(loaded.then((picture) => this.loadedResources.pictures.set(name, picture)));
  }

  protected addDrawing(name: string, drawing: SkeletonData): void {
    this.loadedResources.drawings.set(name, drawing);
  }

  protected addGamePlay(): void {}

  protected addActionInfo(): ActionInfo {
    return new ActionInfo({ visualizationsManager: this.visualizationsManager, infoContainer: this.infoLayer });
  }

  protected setVisibleSlots(_type: string): void {
    for (const slot of this.configAction?.visibleSlots ?? []) this.showSlot(slot);
  }

  protected showSlot(slot: string): void {
    this.skeleton?.setAttachment(slot, slot);
  }

  /**
   * Shows the next event of the demo. After the last event, one call shows nothing, and the next call starts again with
   * the first event.
   */
  protected showDemoStep(steps: readonly DemoStep[], scores: object = {}): void {
    const step = steps[this._demoIndex];
    this._demoIndex = step ? this._demoIndex + 1 : 0;
    if (!step) return;
    const [type, side] = step;
    this.visualizationsManager.updateData = {
      type,
      actionName: type,
      periodName: 'period name',
      participants: { left: 'Żubry Karniew1234567890123456789', right: 'Fala Brzegów' },
      score: ['3', '2'],
      periodScore: ['', ''],
      side: side && (side === 'L' ? 'left' : 'right'),
      hasSide: side !== undefined,
      ...scores,
    };
    this.changeAction();
  }

  #build(): void {
    const { visualizationsManager, loadedResources } = this;
    const { stage, updateData } = visualizationsManager;
    this.skeleton = new Skeleton(
      loadedResources.drawing('animations') ?? { slots: [], attachments: {}, animations: {} },
    );
    this.skeleton.onComplete = () => this.configAction?.animationOnComplete?.();
    visualizationsManager.play(this.skeleton);
    this.field.add(new Sprite(loadedResources.picture('field')));
    const watermark = new Sprite(loadedResources.picture('watermark'), 0.5);
    watermark.alpha = 0.4;
    this.watermark.add(watermark);
    this.background.initialize({ visualizationsManager, container: this.backgroundLayer });
    this.actionInfo = this.addActionInfo();
    this.addGamePlay();
    this.actionsContainer.add(this.skeleton);
    this.isLoaded = true;
    stage.emit('assetsLoaded');
    if (updateData.type) this.changeAction();
  }

  #apply(): void {
    const config = this.configAction;
    if (!config) return;
    const { visualizationsManager: host, actionsContainer, actionInfo } = this;
    const { type = '', side, actionName } = host.updateData;
    this.fading?.stop();
    if (config.visibleSlots.length > 0) {
      actionsContainer.x = host.screenCenter.x;
      actionsContainer.alpha = 1;
      this.showAction();
      this.#setAnimation(config, type);
    } else this.hideAction();

    if (config.info) actionInfo?.showInfo(config.info, side, actionName);
    else actionInfo?.hideInfo();

    host.particles = undefined;
    this.particles.empty();
    if (config.particlesClass) {
      const effect = new config.particlesClass();
      effect.initialize({ visualizationsManager: host, particlesContainer: this.particles });
      host.particles = effect;
    }

    if (config.bg) this.background.show();
    else this.background.hide();
    // `_gameplay` moves the ball and shows the event's text at the right moment. Users who prefer reduced motion see
    // the text at once.
    if (!host.prefersReducedMotion) this._gameplay?.changeAction();
    else if (config.info) actionInfo?.show();
  }

  #setAnimation(config: ActionConfig, type: string): void {
    this.randomVerticalSide = this.getRandomVerticalSide();
    this.skeleton?.clearAttachments();
    this.setVisibleSlots(type);
    let name = config.animationName ?? type;
    const side = this.getSide();
    if (side && !config.noSide) name += `_${side}`;
    if (config.animationNameRandomVerticalSidePostfix) name += `_${this.randomVerticalSide}`;
    this.skeleton?.setAnimation(name, config.animationLoop !== false);
  }
}
