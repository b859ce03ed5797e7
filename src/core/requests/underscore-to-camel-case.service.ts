import { Service } from '@angular/core';

type Keyed = Record<string, unknown>;

/** Renames the fields in the user service's responses, for example `first_name` to `firstName`. */
@Service()
export class UnderscoreToCamelCaseService {
  /** Renames the fields of an object and of all objects inside it. Changes the object itself. */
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
