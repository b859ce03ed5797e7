import type { Emitter, Speck } from '../scene/particles';
import { ParticleEffect } from '../shared/particle-effect';

const CONFETTI: readonly Speck[] = [
  { path: 'M-6 -4H6V4H-6Z', color: '#FFC400' },
  { path: 'M-5 0A5 5 0 1 0 5 0A5 5 0 1 0 -5 0Z', color: '#FFFFFF' },
  { path: 'M0 -5L6 5H-6Z', color: '#FF7A3D' },
  { path: 'M-7 -1.5Q-3.5 -6.5 0 -1.5T7 -1.5V1.5Q3.5 6.5 0 1.5T-7 1.5Z', color: '#7FF0B4' },
];

export class ConfettiEffect extends ParticleEffect {
  protected override _createEmitter(): Emitter {
    return {
      specks: CONFETTI,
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
