import { type MonoTypeOperatorFunction, map } from 'rxjs';

/**
 * Fails if one of the fields is missing from the response. A broken gateway may return anything, even with status 200.
 */
export const requireFields = <T extends object>(...fields: (keyof T)[]): MonoTypeOperatorFunction<T> =>
  map((answer) => {
    const isRecord = typeof answer === 'object' && (answer as T | null) !== null;
    if (!isRecord || fields.some((field) => answer[field] === undefined || answer[field] === null))
      throw new Error(`An answer without ${fields.join(', ')}`);
    return answer;
  });
