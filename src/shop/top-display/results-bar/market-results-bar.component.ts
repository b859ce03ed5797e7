import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { environment } from '../../../environments/environment';
import { TvTickerComponent } from '../../tv/shared/tv-ticker.component';
import { MarketResultsBarItemComponent } from './market-results-bar-item.component';
import { MarketResultsBarService } from './market-results-bar.service';

/** A ticker with the most recently settled markets. */
@Component({
  selector: 'market-results-bar',
  imports: [MarketResultsBarItemComponent, TvTickerComponent],
  host: { '[class.is-hidden]': '!visible' },
  template: `
    <tv-ticker [items]="informationBarItems()" [itemView]="itemView" />
    <ng-template #itemView let-item><market-results-bar-item [item]="item" /></ng-template>
  `,
  styles: `
    :host {
      display: grid;
      min-width: 0;
      height: 5.5rem;
      background: var(--qv-surface);
      box-shadow: inset 0 1px var(--qv-line-firm);
    }
    :host(.is-hidden) {
      display: none;
    }
  `,
})
export class MarketResultsBarComponent {
  protected readonly visible = environment.terminal.topDisplayResultBar;
  protected readonly informationBarItems = toSignal(inject(MarketResultsBarService).itemsSubject$, {
    initialValue: [],
  });
}
