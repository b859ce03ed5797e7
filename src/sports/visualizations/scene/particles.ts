import { Container, type Pen, type Point } from './nodes';

type Span = readonly [least: number, most: number];

/**
 * What a particle, such as a piece of confetti, looks like: its outline around its middle, and its colour. Such plain
 * shapes take a third of the time that pictures of them do.
 */
export interface Speck {
  path: string;
  color: string;
}

/**
 * How particles, such as raindrops, come and move. Times in seconds, lengths in pixels, directions in degrees from
 * straight up.
 */
export interface Emitter {
  specks: readonly Speck[];
  every: Span;
  count: Span;
  /** Particles come from anywhere on this line. */
  line: readonly [Point, Point];
  life: number;
  speed: Span;
  /** Particles fly straight up unless this is given. */
  direction?: number;
  spread: number;
  gravity: number;
  scale: { from: Span; to: number };
  alpha: { from: number; to: number };
  /** By how many degrees a particle turns at every step. */
  spin: Span;
}

interface Particle extends Point {
  /** Which of the emitter's specks the particle looks like. */
  speck: number;
  age: number;
  speedX: number;
  speedY: number;
  size: number;
  spin: number;
  rotation: number;
}

/** A particle that is this far outside of the picture, in dots of the screen, isn't visible at all. */
const UNSEEN = 60;

const between = ([least, most]: Span): number => least + Math.random() * (most - least);

/** A layer of many small shapes. Dead particles are used again: hundreds come and go. */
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
      // Many particles fly outside of the picture for most of their life.
      if (left < -UNSEEN || left > width + UNSEEN || top < -UNSEEN || top > height + UNSEEN) continue;
      const share = age / life;
      const scaled = size + (scale.to - size) * share;
      const cos = Math.cos(rotation) * scaled;
      const sin = Math.sin(rotation) * scaled;
      // One call in place of save, translate, rotate, scale and restore.
      pen.setTransform(a * cos + c * sin, b * cos + d * sin, c * cos - a * sin, d * cos - b * sin, left, top);
      pen.globalAlpha = alpha * (fade.from + (fade.to - fade.from) * share);
      pen.fillStyle = specks[speck]!.color;
      pen.fill(this.#outlines[speck]!);
    }
  }
}
