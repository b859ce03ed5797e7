import { type MonoTypeOperatorFunction, map } from 'rxjs';

/** Takes only a record with these fields for an answer: a broken gateway sends anything, and with a 200. */
export const having = <T extends object>(...fields: (keyof T)[]): MonoTypeOperatorFunction<T> =>
  map((answer) => {
    const isRecord = typeof answer === 'object' && (answer as T | null) !== null;
    if (!isRecord || fields.some((field) => answer[field] === undefined || answer[field] === null))
      throw new Error(`An answer without ${fields.join(', ')}`);
    return answer;
  });
