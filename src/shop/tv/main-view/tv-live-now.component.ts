import { Component } from '@angular/core';
import { TvLiveNowMatchesListComponent } from './tv-live-now-matches-list.component';

/** The top live matches with their main odds. */
@Component({
  selector: 'tv-live-now',
  imports: [TvLiveNowMatchesListComponent],
  template: `
    <header [style.visibility]="list.matches().length ? null : 'hidden'">
      <h2><span class="qv-cap">na żywo</span> <span class="qv-badge">na żywo</span></h2>
      @for (market of markets; track market.name) {
        <div class="titles">
          <small>{{ market.name }}</small>
          <div class="qv-cells qv-heads">
            @for (title of market.titles; track title) {
              <span>{{ title }}</span>
            }
          </div>
        </div>
      }
    </header>
    <div tv-live-now-matches-list #list [limit]="5" [numberOfElementsPerSlide]="3"></div>
  `,
  styleUrls: ['./block.css', './tv-live-now.component.css'],
})
export class TvLiveNowComponent {
  protected readonly markets = [
    { name: '3-drogowy', titles: ['1', 'x', '2'] },
    { name: '2-drogowy', titles: ['1', '2'] },
    { name: 'suma', titles: ['linia', 'powyżej', 'poniżej'] },
  ];
}
