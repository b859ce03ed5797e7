import { Pipe, type PipeTransform } from '@angular/core';

/** A message's words without its markup, for a summary. */
@Pipe({ name: 'stripTags' })
export class StripTagsPipe implements PipeTransform {
  transform(text?: string): string {
    return new DOMParser().parseFromString(text ?? '', 'text/html').body.textContent;
  }
}
