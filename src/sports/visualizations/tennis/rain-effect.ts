/*
 * Supplies the emitter settings for rain to the shared particle base class, which asks for them
 * through `_createEmitter`. The method also turns the particles' container before it returns them.
 */
import type { Emitter, Speck } from '../scene/particles';
import { ParticleEffect } from '../shared/particle-effect';

/**
 * The streak is 3 wide and 56 long before scaling, so a starting scale of 0.2 to 0.6 makes it
 * about 11 to 34 long.
 */
const DROP: Speck = { path: 'M-1.5 -28H1.5V28H-1.5Z', color: '#FFFFFF' };

export class RainEffect extends ParticleEffect {
  protected override _createEmitter(): Emitter {
    this._particlesContainer.rotation = -170;
    return {
      specks: [DROP],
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
