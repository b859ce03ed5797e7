import { Service } from '@angular/core';
import { MessageBaseService } from '../../core/messages/message-base.service';

interface SortedMessage {
  sortedObject?: object[];
  property: string;
}

/** Compares by the Polish alphabet: by their character codes, "Łotwa" would come after "Zambia". */
export const compareTexts = new Intl.Collator('pl').compare;

/** Sorts the lists behind sortable column headers, in place. */
@Service()
export class TablesorterService extends MessageBaseService<SortedMessage> {
  sortBy(list: object[] | undefined, property: string, descending = false): void {
    list?.sort(this.dynamicSort(descending ? `-${property}` : property));
    this.sendMessage({ sortedObject: list, property });
  }

  /** Compares two records by a property, named by its dotted path; a leading "-" reverses the order. */
  dynamicSort(property: string): (a: object, b: object) => number {
    const isDescending = property.startsWith('-');
    const path = isDescending ? property.slice(1) : property;
    const direction = isDescending ? -1 : 1;
    return (a, b) => {
      const [first, second] = [this.getPropByString(a, path), this.getPropByString(b, path)] as [
        string | number,
        string | number,
      ];
      if (typeof first === 'string' && typeof second === 'string') return direction * compareTexts(first, second);
      if (first < second) return -direction;
      return first > second ? direction : 0;
    };
  }

  getPropByString(record: object, path: string): unknown {
    if (!path) return record;
    return path
      .split('.')
      .reduce<unknown>((value, step) => (value as Record<string, unknown> | null | undefined)?.[step], record);
  }
}
