/*
 * Frame of the results section, with the breadcrumb above the outlet. It also hands the page size
 * from the route data to the results service.
 */
import { Component, inject } from '@angular/core';
import { ActivatedRoute, RouterOutlet } from '@angular/router';
import { BreadcrumbComponent, BreadcrumbTypes } from '../../offer/breadcrumb/breadcrumb.component';
import { ResultsService } from '../../offer/store/results.service';

@Component({
  selector: 'results-center',
  imports: [BreadcrumbComponent, RouterOutlet],
  template: `
    <section class="qv-group">
      <breadcrumb [type]="breadcrumbType" />
      <router-outlet />
    </section>
  `,
})
export class ResultsCenterComponent {
  protected readonly breadcrumbType = BreadcrumbTypes.CENTER;

  constructor() {
    // Runs before the outlet creates a page, so the size is set when that page sends its first
    // request.
    inject(ResultsService).itemsPerPage = inject(ActivatedRoute).snapshot.data['itemsPerPage'] as number;
  }
}
