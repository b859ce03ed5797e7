import { Service } from '@angular/core';

@Service()
export class HelperService {
  shuffle<T>(list: T[]): T[] {
    for (let last = list.length - 1; last > 0; last--) {
      const other = Math.floor(Math.random() * (last + 1));
      [list[last], list[other]] = [list[other] as T, list[last] as T];
    }
    return list;
  }

  /** Converts a name for use in an address: lower case, without accents and brackets. Blanks stay. */
  stringToUrl(text: string): string {
    return foldAccents(text.replace(/[()]/g, '')).toLowerCase().replace(/-{2,}/g, '-');
  }

  getFormattedDate(day: number, month: number, year: number): string {
    return `${year}-${this.getTwoDigitsFormat(month)}-${this.getTwoDigitsFormat(day)}`;
  }

  getTwoDigitsFormat(value: number): number | string {
    return value < 10 ? `0${value}` : value;
  }

  /** Returns the JSON text to sign. The services expect a blank after each `":` and each `",`. */
  getJsonStringWithSpaces(record: object): string {
    return JSON.stringify(record).replace(/":/g, '": ').replace(/",/g, '", ');
  }

  removeNamesFromUrlParts(parts: string[], subPage?: string): string[] {
    if ((subPage === 'pre-matches' || subPage === 'live') && parts.some((part) => this.isNumeric(part)))
      while (!this.isNumeric(parts.at(-1))) parts.pop();
    return parts;
  }

  isNumeric(value: unknown): boolean {
    return typeof value === 'number'
      ? !Number.isNaN(value)
      : typeof value === 'string' && /^-?\d+(\.\d+)?$/.test(value);
  }

  addDecimalPlaces(value: number, places: number): string {
    return value.toFixed(places);
  }
}

/** Letters that Unicode normalisation doesn't split into a plain letter and an accent. */
const WHOLE_LETTERS: Partial<Record<string, string>> = {
  ł: 'l', Ł: 'L', ß: 'ss', æ: 'ae', Æ: 'AE', ø: 'o', Ø: 'O', œ: 'oe', Œ: 'OE', đ: 'd', Đ: 'D', ð: 'd', Ð: 'D',
  þ: 'th', Þ: 'TH', ħ: 'h', Ħ: 'H', ı: 'i', ŧ: 't', Ŧ: 'T',
}; // prettier-ignore

function foldAccents(text: string): string {
  return text
    .normalize('NFD')
    .replace(/\p{Diacritic}/gu, '')
    .replace(/[^\0-\x7f]/g, (letter) => WHOLE_LETTERS[letter] ?? letter);
}
