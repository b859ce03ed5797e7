/** Base class that copies all fields of the object passed to its constructor. */
export abstract class BaseModel {
  constructor(record?: object) {
    // Unlike `Object.assign`, this loop also copies inherited fields.
    for (const key in record) (this as Record<string, unknown>)[key] = (record as Record<string, unknown>)[key];
  }
}
