import { Component, input } from '@angular/core';
import type { ResultSelection } from '../../records/results.model';
import { ResultsDatePipe } from './results-date.pipe';

@Component({
  selector: 'tr[results-selections-item]',
  imports: [ResultsDatePipe],
  template: `
    <td>{{ selection().marketName }}</td>
    <td>{{ selection().name }}</td>
    <td>{{ type() === 'virtual' ? '' : (selection().updated | resultsDate) }}</td>
    <td>{{ selection().result }}</td>
  `,
})
export class ResultsSelectionsItemComponent {
  readonly selection = input.required<ResultSelection>();
  readonly type = input<string>();
}
