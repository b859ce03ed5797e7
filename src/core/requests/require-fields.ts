import { type MonoTypeOperatorFunction, map } from 'rxjs';

/** Fails unless the answer is a record with these fields: a broken gateway sends anything, even with status 200. */
export const requireFields = <T extends object>(...fields: (keyof T)[]): MonoTypeOperatorFunction<T> =>
  map((answer) => {
    const isRecord = typeof answer === 'object' && (answer as T | null) !== null;
    if (!isRecord || fields.some((field) => answer[field] === undefined || answer[field] === null))
      throw new Error(`An answer without ${fields.join(', ')}`);
    return answer;
  });
