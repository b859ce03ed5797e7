import { BehaviorSubject } from 'rxjs';

/** A list with fast lookup by id. `next` replaces the whole list, the other methods change it in place. */
export class RecordList<Item extends { id: number }> extends BehaviorSubject<Item[]> {
  private byId = new Map<number, Item>();

  constructor() {
    super([]);
  }

  override next(items: Item[]): void {
    this.byId = new Map(items.map((item) => [item.id, item]));
    super.next(items);
  }

  find(id: number): Item | undefined {
    return this.byId.get(id);
  }

  add(item: Item): void {
    this.value.push(item);
    this.byId.set(item.id, item);
  }

  remove(ids: ReadonlySet<number>): void {
    const { value } = this;
    for (let index = value.length - 1; index >= 0; index--) if (ids.has(value[index]!.id)) value.splice(index, 1);
    for (const id of ids) this.byId.delete(id);
  }

  /** Replaces the entry with the same id. Returns false if there is none. */
  replace(item: Item): boolean {
    const index = this.byId.has(item.id) ? this.value.findIndex(({ id }) => id === item.id) : -1;
    if (index < 0) return false;
    this.value[index] = item;
    this.byId.set(item.id, item);
    return true;
  }
}
