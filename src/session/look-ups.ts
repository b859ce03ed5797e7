import { type ObservableInput, defer, firstValueFrom } from 'rxjs';
import type { Found, Refused } from './commands';

/** Rules for one call of `commands().send()`: by them it finds out what the server did. */
export interface LookUp<Answer> {
  lookBefore: () => Promise<unknown>;
  lookUp: (refused?: Refused<object>) => Promise<Found<Answer>>;
}

/**
 * `lookBefore` notes what the server has before a command, and `state` gives what was noted. `state` fails where
 * nothing was noted, as where the services support idempotency keys.
 */
export function earlier<State>(read: () => ObservableInput<State>) {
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
  const { lookBefore, state: wasSo } = earlier(isSo);
  return {
    lookBefore,
    lookUp: async (refused) => (await firstValueFrom(defer(isSo))) && !(refused && (await wasSo())),
  };
}
