import { Component, input } from '@angular/core';

/** A text that a screen's template holds for its code. Shows nothing. */
@Component({ selector: 'translation-item', template: '' })
export class TranslationItemComponent {
  readonly label = input.required<string>();
  readonly name = input.required<string>();
}
