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

/** Remembers the server's data from before a command, so that an outcome check can see what has changed. */
export function stateBefore<State>(read: () => ObservableInput<State>) {
  let state: Promise<State> | undefined;
  return {
    readBefore: () => (state = firstValueFrom(defer(read))),
    state: () => state ?? Promise.reject(new Error('Nobody knows what was before')),
  };
}

/**
 * Returns an outcome check for a command that saves data. `isSaved` must ask the server whether these data have been
 * saved.
 */
export function becoming(isSaved: () => ObservableInput<boolean>): OutcomeCheck<true> {
  const { readBefore, state: wasSaved } = stateBefore(isSaved);
  return {
    readBefore,
    // The browser may send a command twice, and the app sees only the second response. So a refused command counts as
    // successful if the data have been saved in the meantime.
    checkOutcome: async (refused) => (await firstValueFrom(defer(isSaved))) && !(refused && (await wasSaved())),
  };
}
