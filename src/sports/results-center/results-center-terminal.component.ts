/*
 * Wraps the ordinary results center and hides the side columns of the page while it is open.
 */
import { Component, DestroyRef, inject } from '@angular/core';
import { MainSiteContainerService } from '../../core/page/main-site-container.service';
import { ResultsCenterComponent } from './results-center.component';

/** On the shop terminal the results take the whole width. */
@Component({
  selector: 'results-center-terminal',
  imports: [ResultsCenterComponent],
  template: `<results-center />`,
})
export class ResultsCenterTerminalComponent {
  constructor() {
    const { hideColumns } = inject(MainSiteContainerService);
    hideColumns.next(true);
    // The page container outlives this view, so the columns must be brought back when the view is
    // destroyed.
    inject(DestroyRef).onDestroy(() => hideColumns.next(false));
  }
}
