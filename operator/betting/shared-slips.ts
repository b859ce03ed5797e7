import { randomCode } from './coupons.ts';

const LONGEST = 30 * 24 * 60 * 60;
const STANDARD = 60 * 60;
const MOST_KEPT = 20_000;

/** Betslips stored under a short code, to be loaded on another device. */
export class SharedSlips {
  readonly #slips = new Map<string, { payload: string; until: number }>();
  readonly #now: () => number;

  constructor(now: () => number) {
    this.#now = now;
  }

  keep(payload: string, seconds: number): string {
    const now = this.#now();
    for (const [code, slip] of this.#slips) {
      if (slip.until > now && this.#slips.size < MOST_KEPT) break;
      this.#slips.delete(code);
    }
    let code = randomCode(8);
    while (this.#slips.has(code)) code = randomCode(8);
    this.#slips.set(code, { payload, until: now + 1000 * (seconds > 0 ? Math.min(seconds, LONGEST) : STANDARD) });
    return code;
  }

  find(code: string): string | undefined {
    const slip = this.#slips.get(code.toUpperCase());
    return slip && slip.until > this.#now() ? slip.payload : undefined;
  }
}
