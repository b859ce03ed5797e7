import { Service } from '@angular/core';
import { MessageBaseService } from '../../core/messages/message-base.service';

interface SortedMessage {
  sortedObject?: object[];
  property: string;
}

/** Compares texts by the Polish alphabet. A comparison by character codes would put "Łotwa" after "Zambia". */
export const compareTexts = new Intl.Collator('pl').compare;

/** Sorts tables when the user taps a column's title. Changes the given list itself. */
@Service()
export class TablesorterService extends MessageBaseService<SortedMessage> {
  sortBy(list: object[] | undefined, property: string, descending = false): void {
    list?.sort(this.dynamicSort(descending ? `-${property}` : property));
    this.sendMessage({ sortedObject: list, property });
  }

  /**
   * Returns a compare function for `sort()`. `property` is a path such as "stake.gross". With a "-" in front, the order
   * is reversed.
   */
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
