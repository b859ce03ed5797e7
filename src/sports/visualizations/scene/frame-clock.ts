import { type Easing, linear } from './easing';

/** A movement or delay that is in progress and can be stopped. */
export interface Running {
  stop(): void;
}

type Values = Record<string, number>;

interface Timing {
  duration: number;
  delay?: number;
  easing?: Easing;
  /** Repeats the movement endlessly: always from the beginning, or back and forth. */
  repeat?: 'restart' | 'mirror';
  onComplete?(): void;
}

interface Move<V extends Values> extends Timing {
  from: V;
  to: V;
  /** Called when the movement begins, after its delay. */
  onStart?(): void;
  onUpdate(values: V): void;
}

/**
 * The clock of one match animation. All its movements and delays use this clock, so that they pause together while the
 * animation isn't visible.
 */
export class FrameClock {
  #now = 0;
  readonly #running = new Set<() => void>();

  /** The time in ms since the clock was created, without pauses. */
  get now(): number {
    return this.#now;
  }

  get isIdle(): boolean {
    return this.#running.size === 0;
  }

  tick(ms: number): void {
    this.#now += ms;
    // Loops over a copy, so that a movement that starts during this loop takes its first step only in the next frame.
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
   * Animates properties of an object. The initial values are set immediately, even if the movement starts after a
   * delay, because the object is already visible.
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
