import { Component } from '@angular/core';
import { TvMatchesListComponent } from '../matches-list/tv-matches-list.component';

/** The five top upcoming matches. */
@Component({
  selector: 'tv-top-five',
  imports: [TvMatchesListComponent],
  template: `
    <header>
      <h2>Najlepsze zakłady</h2>
      <div class="titles">
        <small>3-drogowy</small>
        <div class="qv-cells qv-heads"><span>1</span><span>x</span><span>2</span></div>
      </div>
    </header>
    <div tv-matches-list sortBy="group" [top]="true" [limit]="5" [showGroups]="['top']" [headersVisible]="false"></div>
  `,
  styleUrl: './block.css',
})
export class TvTopFiveComponent {}
