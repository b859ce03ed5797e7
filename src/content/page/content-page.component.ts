import { Component, input } from '@angular/core';
import type { Reading } from '../../core/requests/loaded';
import { LoadingStateComponent } from '../../ui/views/loading-state.component';

/**
 * The layout of a page from the content service: its heading, its text, and a message if the text is loading or
 * missing.
 */
@Component({
  selector: 'content-page',
  imports: [LoadingStateComponent],
  template: `
    <h1 class="qv-title">
      <span class="qv-cap">{{ heading() }}</span>
    </h1>
    <div class="text"><ng-content /></div>
    <loading-state [of]="document().state()" (retry)="document().reload()">{{ emptyText() }}</loading-state>
  `,
  styleUrl: './full-page.css',
  styles: `
    :host {
      padding-bottom: var(--qv-4);
    }
    .text {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--qv-6);
      padding: var(--qv-2) var(--qv-4);
    }
    .text:empty {
      display: none;
    }
  `,
})
export class ContentPageComponent {
  readonly heading = input.required<string>();
  readonly document = input.required<Reading<readonly unknown[]>>();
  /** Shown if the operator hasn't written a text for this page. */
  readonly emptyText = input(' Brak opisu ');
}
