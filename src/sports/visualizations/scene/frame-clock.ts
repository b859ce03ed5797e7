import { type Easing, linear } from './easing';

/** A movement in an animated picture, or a wait, that is under way. */
export interface Running {
  stop(): void;
}

type Values = Record<string, number>;

interface Timing {
  duration: number;
  delay?: number;
  easing?: Easing;
  /** The animated movement starts over and over: from the beginning, or there and back. */
  repeat?: 'restart' | 'mirror';
  onComplete?(): void;
}

interface Move<V extends Values> extends Timing {
  from: V;
  to: V;
  /** Called when the animated movement begins, after its delay. */
  onStart?(): void;
  onUpdate(values: V): void;
}

/**
 * The one clock of an animated picture. All its moves and waits run on this clock: they pause together while nobody can
 * see the picture, and end together with it. Tests move the clock on by hand.
 */
export class FrameClock {
  #now = 0;
  readonly #running = new Set<() => void>();

  /** The animated picture's own time, in ms since its clock was made. */
  get now(): number {
    return this.#now;
  }

  get isIdle(): boolean {
    return this.#running.size === 0;
  }

  tick(ms: number): void {
    this.#now += ms;
    // A move that starts during this frame has its first step with the next one.
    for (const step of [...this.#running]) if (this.#running.has(step)) step();
  }

  clear(): void {
    this.#running.clear();
  }

  wait(ms: number, work: () => void): Running {
    const end = this.#now + ms;
    return this.#run((running) => {
      if (this.#now < end) return;
      running.stop();
      work();
    });
  }

  move<V extends Values>({ from, to, duration, delay = 0, easing = linear, repeat, ...calls }: Move<V>): Running {
    const start = this.#now + delay;
    let isStarted = false;
    return this.#run((running) => {
      const passed = this.#now - start;
      if (passed < 0) return;
      if (!isStarted) {
        isStarted = true;
        calls.onStart?.();
      }
      const rounds = passed / duration;
      const isEnded = !repeat && rounds >= 1;
      let share = isEnded ? 1 : rounds % 1;
      if (repeat === 'mirror' && Math.floor(rounds) % 2 === 1) share = 1 - share;
      const reached = easing(share);
      const values: Values = {};
      for (const key in from) values[key] = reached === 1 ? to[key]! : from[key]! + (to[key]! - from[key]!) * reached;
      calls.onUpdate(values as V);
      if (!isEnded) return;
      running.stop();
      calls.onComplete?.();
    });
  }

  /**
   * Moves an object's properties from their first values to the last. The first ones are set at once, as the object is
   * on screen while the move's delay passes.
   */
  animate<V extends Values>(target: NoInfer<V>, from: V, to: NoInfer<V>, timing: Timing): Running {
    Object.assign(target, from);
    return this.move({ ...timing, from, to, onUpdate: (values) => Object.assign(target, values) });
  }

  #run(work: (running: Running) => void): Running {
    const running = { stop: () => void this.#running.delete(step) };
    const step = () => work(running);
    this.#running.add(step);
    return running;
  }
}
