import { Component, input } from '@angular/core';
import type { Match } from '../../records/match.model';
import { VisualizationsCommonComponent } from './visualizations-common.component';

/** The animated course of a match. */
@Component({
  selector: 'visualizations',
  imports: [VisualizationsCommonComponent],
  template: `<visualizations-common class="sb-sports-iframe" [match]="match()" />`,
})
export class VisualizationsComponent {
  readonly match = input.required<Match>();
}
