/*
 * Passes its required match straight on to the common visualizations component and adds nothing
 * but the element's CSS class, `sb-sports-iframe`.
 */
import { Component, input } from '@angular/core';
import type { Match } from '../../records/match.model';
import { VisualizationsCommonComponent } from './visualizations-common.component';

@Component({
  selector: 'visualizations',
  imports: [VisualizationsCommonComponent],
  template: `<visualizations-common class="sb-sports-iframe" [match]="match()" />`,
})
export class VisualizationsComponent {
  readonly match = input.required<Match>();
}
