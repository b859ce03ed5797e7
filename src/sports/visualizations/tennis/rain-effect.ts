import type { Emitter } from '../scene/particles';
import { ParticleEffect } from '../shared/particle-effect';

/** Rain that the wind drives across the court. */
export class RainEffect extends ParticleEffect {
  protected override _createEmitter(): Emitter {
    const picture = this._visualizationsManager.visualization?.loadedResources.picture('rain');
    this._particlesContainer.rotation = -170;
    return {
      pictures: picture ? [picture] : [],
      every: [0.5, 0.5],
      count: [70, 100],
      line: [
        { x: -400, y: -400 },
        { x: 400, y: -400 },
      ],
      life: 3,
      speed: [300, 900],
      direction: 180,
      spread: 30,
      gravity: 15,
      scale: { from: [0.2, 0.6], to: 0.3 },
      alpha: { from: 0.3, to: 0 },
      spin: [0, 0],
    };
  }
}
