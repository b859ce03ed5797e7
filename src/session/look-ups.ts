import { type ObservableInput, defer, firstValueFrom } from 'rxjs';
import type { Found, Refused } from './commands';

/** Rules for one call of `commands().send()`, by which that call finds out what the server did. */
export interface LookUp<Answer> {
  lookBefore: () => Promise<unknown>;
  lookUp: (refused?: Refused<object>) => Promise<Found<Answer>>;
}

/**
 * `lookBefore` reads the server's state before a command, and `state` returns it. `state` rejects if nothing was read,
 * as is the case where the services support idempotency keys.
 */
export function stateBefore<State>(read: () => ObservableInput<State>) {
  let state: Promise<State> | undefined;
  return {
    lookBefore: () => (state = firstValueFrom(defer(read))),
    state: () => state ?? Promise.reject(new Error('Nobody knows what was before')),
  };
}

/**
 * Look-up for a command that makes `isSo` true. After a refusal the command counts as done only if `isSo` wasn't true
 * before.
 */
export function becoming(isSo: () => ObservableInput<boolean>): LookUp<true> {
  const { lookBefore, state: wasSo } = stateBefore(isSo);
  return {
    lookBefore,
    lookUp: async (refused) => (await firstValueFrom(defer(isSo))) && !(refused && (await wasSo())),
  };
}
