import { Service } from '@angular/core';

type Keyed = Record<string, unknown>;

/** Renames the keys of the user service's answers in the style of the rest of the app. */
@Service()
export class UnderscoreToCamelCaseService {
  /** Renames a record's keys in place, at every depth. */
  toCamelCase(value: unknown): void {
    if (value === null || typeof value !== 'object' || value instanceof Date) return;
    const record = value as Keyed;
    for (const key of Object.keys(record)) {
      this.toCamelCase(record[key]);
      const name = Array.isArray(value) ? key : this.removeUnderscoresFromKey(key);
      if (name === key) continue;
      record[name] = record[key];
      delete record[key];
    }
  }

  removeUnderscoresFromKey(key: string): string {
    const [first, ...others] = key.split('_');
    return others.reduce(
      (name, part) => name + (name.endsWith('_') ? part || '_' : part.charAt(0).toUpperCase() + part.slice(1)),
      first || '_',
    );
  }
}
