import { Container, type Pen, type Point } from './nodes';

type Span = readonly [least: number, most: number];

/**
 * The shape and colour of a particle, such as a piece of confetti. Filling such plain shapes takes a third of the time
 * of copying images.
 */
export interface Speck {
  path: string;
  color: string;
}

/**
 * How particles such as raindrops appear and move. Times are in seconds, lengths in pixels, and directions in degrees
 * from straight up.
 */
export interface Emitter {
  specks: readonly Speck[];
  every: Span;
  count: Span;
  /** Particles start at random points on this line. */
  line: readonly [Point, Point];
  life: number;
  speed: Span;
  /** The direction in which particles fly. If undefined, they fly straight up. */
  direction?: number;
  spread: number;
  gravity: number;
  scale: { from: Span; to: number };
  alpha: { from: number; to: number };
  /** The rotation of a particle in each step, in degrees. */
  spin: Span;
}

interface Particle extends Point {
  /** Index of the particle's shape in the emitter's `specks`. */
  speck: number;
  age: number;
  speedX: number;
  speedY: number;
  size: number;
  spin: number;
  rotation: number;
}

/** Particles whose centre is more than this many canvas pixels outside the canvas aren't drawn. */
const UNSEEN = 60;

const between = ([least, most]: Span): number => least + Math.random() * (most - least);

/** A layer with hundreds of particles. Objects of particles that have disappeared are reused. */
export class ParticleLayer extends Container {
  #emitter?: Emitter;
  #outlines: Path2D[] = [];
  #particles: Particle[] = [];
  readonly #pool: Particle[] = [];
  #nextIn = 0;

  get count(): number {
    return this.#particles.length;
  }

  emit(emitter: Emitter): void {
    this.#emitter = emitter;
    this.#outlines = emitter.specks.map(({ path }) => new Path2D(path));
    this.#nextIn = 0;
  }

  empty(): void {
    this.#emitter = undefined;
    this.#pool.push(...this.#particles);
    this.#particles = [];
    this.rotation = 0;
  }

  step(seconds: number): void {
    const emitter = this.#emitter;
    if (!emitter) return;
    this.#nextIn -= seconds;
    if (this.#nextIn <= 0) {
      this.#nextIn = between(emitter.every);
      for (let count = Math.round(between(emitter.count)); count > 0; count--)
        this.#particles.push(this.#born(emitter));
    }
    let living = 0;
    for (const particle of this.#particles) {
      particle.age += seconds;
      if (particle.age >= emitter.life) {
        this.#pool.push(particle);
        continue;
      }
      particle.speedY += emitter.gravity * seconds;
      particle.x += particle.speedX * seconds;
      particle.y += particle.speedY * seconds;
      particle.rotation += particle.spin;
      this.#particles[living++] = particle;
    }
    this.#particles.length = living;
  }

  #born({ specks, line, speed, direction: aim = 0, spread, scale, spin }: Emitter): Particle {
    const [start, end] = line;
    const at = Math.random();
    const pace = between(speed);
    const direction = (between([aim - spread, aim + spread]) * Math.PI) / 180;
    return Object.assign(this.#pool.pop() ?? {}, {
      speck: Math.floor(Math.random() * specks.length),
      age: 0,
      x: start.x + (end.x - start.x) * at,
      y: start.y + (end.y - start.y) * at,
      speedX: pace * Math.sin(direction),
      speedY: -pace * Math.cos(direction),
      size: between(scale.from),
      spin: (between(spin) * Math.PI) / 180,
      rotation: 0,
    });
  }

  protected override draw(pen: Pen, alpha: number): void {
    if (!this.#emitter) return;
    const { specks, life, scale, alpha: fade } = this.#emitter;
    const { a, b, c, d, e, f } = pen.getTransform();
    const { width, height } = pen.canvas;
    for (const { speck, age, x, y, size, rotation } of this.#particles) {
      const left = a * x + c * y + e;
      const top = b * x + d * y + f;
      // Skips particles outside the canvas, which are often the majority.
      if (left < -UNSEEN || left > width + UNSEEN || top < -UNSEEN || top > height + UNSEEN) continue;
      const share = age / life;
      const scaled = size + (scale.to - size) * share;
      const cos = Math.cos(rotation) * scaled;
      const sin = Math.sin(rotation) * scaled;
      // A single call is faster than save, translate, rotate, scale and restore.
      pen.setTransform(a * cos + c * sin, b * cos + d * sin, c * cos - a * sin, d * cos - b * sin, left, top);
      pen.globalAlpha = alpha * (fade.from + (fade.to - fade.from) * share);
      pen.fillStyle = specks[speck]!.color;
      pen.fill(this.#outlines[speck]!);
    }
  }
}
