import type { FastifyReply } from 'fastify';
import type { Account } from '../accounts/account.ts';

const KEPT = 24 * 60 * 60 * 1000;

interface Kept {
  at: number;
  /** Until then the client that asked first may still get it. */
  isSent: boolean;
  give: () => unknown;
}

/** One wish, one answer: a request that comes again under its key changes nothing and hears what the first one did. */
export class FirstAnswers {
  readonly #kept = new Map<string, Kept>();
  readonly #now: () => number;

  constructor(now: () => number) {
    this.#now = now;
  }

  answer(account: Account, key: string | string[] | undefined, reply: FastifyReply, work: () => unknown): unknown {
    if (!key) return work();
    const id = `${account.login} ${String(key)}`;
    const known = this.#kept.get(id);
    if (known) {
      if (known.isSent) return known.give();
      return reply.code(409).header('retry-after', '1').send({ detail: 'Zakład jest jeszcze przetwarzany' });
    }

    for (const [old, { at }] of this.#kept) if (at < this.#now() - KEPT) this.#kept.delete(old);
    const kept: Kept = { at: this.#now(), isSent: false, give: attempt(work) };
    this.#kept.set(id, kept);
    reply.raw.once('close', () => (kept.isSent = true));
    return kept.give();
  }
}

/** Does the work now and gives its answer, or throws its refusal, as often as asked. */
function attempt(work: () => unknown): () => unknown {
  try {
    const answer = work();
    return () => answer;
  } catch (refusal) {
    return () => {
      throw refusal;
    };
  }
}
