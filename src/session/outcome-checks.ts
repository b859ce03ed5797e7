import { type ObservableInput, defer, firstValueFrom } from 'rxjs';
import type { Found, Refused } from './commands';

/**
 * Finds out whether the server has carried out a command. Pass this object's functions to `commands().send()` together
 * with the command.
 */
export interface OutcomeCheck<Answer> {
  readBefore: () => Promise<unknown>;
  checkOutcome: (refused?: Refused<object>) => Promise<Found<Answer>>;
}

/**
 * Remembers the server's state before a command, so that an outcome check can compare it with the current state.
 * `state` rejects if that state couldn't be read, or wasn't read because the services support idempotency keys.
 */
export function stateBefore<State>(read: () => ObservableInput<State>) {
  let state: Promise<State> | undefined;
  return {
    readBefore: () => (state = firstValueFrom(defer(read))),
    state: () => state ?? Promise.reject(new Error('Nobody knows what was before')),
  };
}

/**
 * An outcome check for a command after which `isSo` returns true. If the browser has sent the request twice, the second
 * one may be refused although the first one succeeded. So a refused command still counts as done if `isSo` has changed
 * from false to true.
 */
export function becoming(isSo: () => ObservableInput<boolean>): OutcomeCheck<true> {
  const { readBefore, state: wasSo } = stateBefore(isSo);
  return {
    readBefore,
    checkOutcome: async (refused) => (await firstValueFrom(defer(isSo))) && !(refused && (await wasSo())),
  };
}
