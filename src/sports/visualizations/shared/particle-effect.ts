import type { Emitter, ParticleLayer } from '../scene/particles';
import type { ParticleEffectOfScene, VisualizationsHost } from './visualization.model';

const STEP = 0.0167;
const STEP_MS = 1000 / 60;

/** An effect of many particles over the pitch, such as rain or confetti. */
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

  /** Moves the particles by 60 steps per second, whatever the screen's refresh rate is. */
  update(): void {
    const { now } = this._visualizationsManager.clock;
    // Subtracts 1 ms, because a frame may be slightly early.
    while (now - this.steppedAt >= STEP_MS - 1) {
      this.steppedAt += STEP_MS;
      this._particlesContainer.step(STEP);
    }
  }

  protected abstract _createEmitter(): Emitter;
}
