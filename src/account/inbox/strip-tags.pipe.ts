import { Pipe, type PipeTransform } from '@angular/core';

/** Removes the HTML markup from a message, for its summary in the inbox. */
@Pipe({ name: 'stripTags' })
export class StripTagsPipe implements PipeTransform {
  transform(text?: string): string {
    return new DOMParser().parseFromString(text ?? '', 'text/html').body.textContent;
  }
}
