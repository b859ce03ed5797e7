import { type ObservableInput, defer, firstValueFrom } from 'rxjs';
import type { Found, Refused } from './commands';

/** The rules of one sending by which `commands()` finds out what the server did. */
export interface LookUp<Answer> {
  lookBefore: () => Promise<unknown>;
  lookUp: (refused?: Refused<object>) => Promise<Found<Answer>>;
}

/** What the server had before a command. Fails where nobody has looked, as where keys are booked. */
export function earlier<State>(read: () => ObservableInput<State>) {
  let state: Promise<State> | undefined;
  return {
    lookBefore: () => (state = firstValueFrom(defer(read))),
    state: () => state ?? Promise.reject(new Error('Nobody knows what was before')),
  };
}

/** For a wish that makes something so. After a "no" that counts only if it wasn't so before. */
export function becoming(isSo: () => ObservableInput<boolean>): LookUp<true> {
  const { lookBefore, state: wasSo } = earlier(isSo);
  return {
    lookBefore,
    lookUp: async (refused) => (await firstValueFrom(defer(isSo))) && !(refused && (await wasSo())),
  };
}
