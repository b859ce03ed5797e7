import type { PlayClock } from './context.ts';

interface Job {
  period: number;
  due: number;
  work: () => void;
}

/**
 * If a repeated job runs late by more than this, the machine has been asleep. The job then runs once, not for every run
 * that it missed.
 */
const LONGEST_CATCH_UP = 60_000;

/**
 * The server's clock. It follows the machine's clock, so that the app and this server agree on dates. While a test
 * holds the time, only `step` moves it.
 */
export class OperatorClock implements PlayClock {
  readonly #jobs = new Set<Job>();
  readonly #machine: () => number;
  #offset: number;
  #heldAt: number | undefined;
  /** The time at which the current job was due. `now()` returns this time until the job is done. */
  #running: number | undefined;
  #timer: NodeJS.Timeout | undefined;

  constructor(start?: number, machine: () => number = Date.now) {
    this.#machine = machine;
    this.#offset = start === undefined ? 0 : start - machine();
  }

  now(): number {
    return this.#running ?? this.#heldAt ?? this.#machine() + this.#offset;
  }

  get isHeld(): boolean {
    return this.#heldAt !== undefined;
  }

  start(): void {
    this.#timer ??= setInterval(() => this.#catchUp(), 50);
  }

  stop(): void {
    clearInterval(this.#timer);
    this.#timer = undefined;
  }

  hold(): void {
    this.#heldAt ??= this.now();
  }

  release(): void {
    if (this.#heldAt === undefined) return;
    this.#offset = this.#heldAt - this.#machine();
    this.#heldAt = undefined;
  }

  step(ms: number): void {
    this.hold();
    const target = this.#heldAt! + Math.max(0, ms);
    this.#run(target);
    this.#heldAt = target;
  }

  every(ms: number, work: () => void): () => void {
    const job: Job = { period: ms, due: this.now() + ms, work };
    this.#jobs.add(job);
    return () => void this.#jobs.delete(job);
  }

  #catchUp(): void {
    if (this.#heldAt !== undefined || this.#running !== undefined) return;
    const now = this.now();
    for (const job of this.#jobs) {
      if (now - job.due > LONGEST_CATCH_UP) job.due = now;
    }
    this.#run(now);
  }

  #run(until: number): void {
    try {
      for (;;) {
        let next: Job | undefined;
        for (const job of this.#jobs) {
          if (job.due <= until && (!next || job.due < next.due)) next = job;
        }
        if (!next) return;
        this.#running = next.due;
        next.due += next.period;
        try {
          next.work();
        } catch (error) {
          // If one job fails, the other jobs and the server must go on.
          console.error(error);
        }
      }
    } finally {
      this.#running = undefined;
    }
  }
}
