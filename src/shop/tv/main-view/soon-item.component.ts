import { DatePipe } from '@angular/common';
import { Component, input } from '@angular/core';
import type { Match } from '../../../records/match.model';
import { MATCH_ITEM_CSS_HEIGHT } from '../shared/sizes';
import { TvMatchNameComponent } from '../shared/tv-match-name.component';

/** An upcoming match with its start time. */
@Component({
  selector: '[soon-item]',
  imports: [DatePipe, TvMatchNameComponent],
  host: { '[style.height.px]': 'height' },
  template: `
    <b>{{ match().date | date: 'HH:mm' }}</b>
    <tv-match-name [match]="match()" />
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: 5rem minmax(0, 1fr);
      align-items: center;
      gap: 0.75rem;
      padding: 0 1.25rem;
      background: var(--qv-surface);
      box-shadow: inset 0 -1px var(--qv-line);
    }
    b {
      font-size: 1.5rem;
      font-weight: 760;
    }
  `,
})
export class SoonItemComponent {
  readonly match = input.required<Match>();
  protected readonly height = MATCH_ITEM_CSS_HEIGHT;
}
