import type { Picture } from '../scene/nodes';
import type { Emitter } from '../scene/particles';
import { ParticleEffect } from '../shared/particle-effect';

/** Confetti shot up from below the pitch: a goal. */
export class ConfettiEffect extends ParticleEffect {
  protected override _createEmitter(): Emitter {
    const resources = this._visualizationsManager.visualization?.loadedResources;
    const pictures = [1, 2, 3, 4].map((number) => resources?.picture(`confetti${number}`));
    return {
      pictures: pictures.filter((one): one is Picture => one !== undefined),
      every: [0.2, 0.5],
      count: [20, 30],
      line: [
        { x: -400, y: 200 },
        { x: 400, y: 200 },
      ],
      life: 5,
      speed: [300, 900],
      spread: 30,
      gravity: 400,
      scale: { from: [0.5, 1.5], to: 0.3 },
      alpha: { from: 1, to: 0.5 },
      spin: [-8, 9],
    };
  }
}
