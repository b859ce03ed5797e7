/** Copies every field of the record that it is built from. */
export abstract class BaseModel {
  constructor(record?: object) {
    // Inherited fields count too.
    for (const key in record) (this as Record<string, unknown>)[key] = (record as Record<string, unknown>)[key];
  }
}
