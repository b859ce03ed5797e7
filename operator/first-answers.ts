import type { FastifyReply, FastifyRequest } from 'fastify';
import type { Account } from './accounts/account.ts';
import { refuse } from './accounts/requests.ts';
import type { Session } from './accounts/sessions.ts';
import { keptWith, type Office } from './office.ts';

const KEPT = 24 * 60 * 60 * 1000;

interface Kept {
  at: number;
  /** Until then the client that asked first may still get it. */
  isSent: boolean;
  give: () => unknown;
}

type Work = (request: FastifyRequest, session: Session & { account: Account }) => unknown;

/**
 * Makes the handlers of calls that move money. One wish, one answer: a request that comes again under its key changes
 * nothing and hears what the first one did. Without a key each request is a wish of its own.
 */
export const onceAKey = keptWith(({ clock, sessions }: Office) => {
  const answers = new Map<string, Kept>();
  return (work: Work) => (request: FastifyRequest, reply: FastifyReply) => {
    const session = sessions.loggedIn(request);
    const key = request.headers['idempotency-key'];
    if (!key) return work(request, session);

    const now = clock.now();
    for (const [old, { at }] of answers) if (at < now - KEPT) answers.delete(old);
    const id = `${session.account.login} ${String(key)}`;
    const known = answers.get(id);
    if (known && !known.isSent) {
      reply.header('retry-after', '1');
      throw refuse.request('Ta operacja jeszcze trwa', 409);
    }
    if (known) return known.give();

    const first: Kept = { at: now, isSent: false, give: attempt(() => work(request, session)) };
    answers.set(id, first);
    reply.raw.once('close', () => (first.isSent = true));
    return first.give();
  };
});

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
