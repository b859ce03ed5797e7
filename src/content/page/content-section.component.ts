import { Component, input } from '@angular/core';

/** A section of a long document. If it has a number, links such as "#reg-3" scroll to it. */
@Component({
  selector: 'content-section',
  template: `
    @if (number() !== undefined) {
      <span class="anchor" id="reg-{{ number() }}"></span>
    }
    <h2>{{ heading() }}</h2>
    <ng-content />
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--qv-2);
    }
    .anchor {
      margin-bottom: calc(var(--qv-2) * -1);
    }
    h2 {
      font-size: var(--qv-text-lg);
      font-weight: var(--qv-bold);
      line-height: 1.25;
    }
  `,
})
export class ContentSectionComponent {
  readonly heading = input<string>();
  readonly number = input<number>();
}
