import { Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { PickedSelections } from '../../../offer/odds/picked-selections';
import { TvMatchesListComponent } from '../matches-list/tv-matches-list.component';
import { TvType } from '../shared/tv-type';
import { type TopDisplayMessage, TopDisplayAction } from '../../top-display/top-display-message';
import { TopDisplayService } from '../../top-display/top-display.service';

/**
 * All live matches, grouped by sport. On a terminal's top display, a tapped selection is sent to the main display's
 * betslip.
 */
@Component({
  selector: 'tv-conference-view',
  imports: [TvMatchesListComponent],
  template: `
    <div tv-matches-list sortBy="group" [live]="true" [tvType]="tvType" [numberOfElementsPerSlide]="4"></div>
  `,
  styles: `
    :host {
      display: block;
      height: var(--tv-height, 100vh);
      overflow: hidden;
    }
    div {
      height: 100%;
    }
  `,
})
export class TvConferenceViewComponent {
  protected readonly tvType = TvType.ConferenceView;

  constructor() {
    const topDisplay = inject(TopDisplayService);
    inject(PickedSelections)
      .addSelection.pipe(takeUntilDestroyed())
      .subscribe((betslipSelection) => {
        const message: TopDisplayMessage = { action: TopDisplayAction.ADD_TO_BETSLIP, data: { betslipSelection } };
        topDisplay.send(JSON.stringify(message));
      });
  }
}
