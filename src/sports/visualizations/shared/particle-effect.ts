import type { Emitter, ParticleLayer } from '../scene/particles';
import type { ParticleEffectOfScene, VisualizationsHost } from './visualization.model';

const STEP = 0.0167;
const STEP_MS = 1000 / 60;

/** Many small pictures that fly or fall over the pitch, until the next action. */
export abstract class ParticleEffect implements ParticleEffectOfScene {
  protected _visualizationsManager!: VisualizationsHost;
  protected _particlesContainer!: ParticleLayer;
  private steppedAt = 0;

  initialize(parts: { visualizationsManager: VisualizationsHost; particlesContainer: ParticleLayer }): void {
    this._visualizationsManager = parts.visualizationsManager;
    this._particlesContainer = parts.particlesContainer;
    this.steppedAt = parts.visualizationsManager.clock.now;
    this._particlesContainer.emit(this._createEmitter());
  }

  /**
   * Moves the particles by one step for each sixtieth of a second: they are no faster on screens that draw more often.
   */
  update(): void {
    const { now } = this._visualizationsManager.clock;
    // Frames that come a touch early count as well.
    while (now - this.steppedAt >= STEP_MS - 1) {
      this.steppedAt += STEP_MS;
      this._particlesContainer.step(STEP);
    }
  }

  protected abstract _createEmitter(): Emitter;
}
