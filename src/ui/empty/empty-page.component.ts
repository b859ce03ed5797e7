import { Component, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import type {} from '../../core/router-state/router-state';

/** Stands behind the route of a section that isn't built yet. */
@Component({
  selector: 'empty-page',
  template: `<section class="qv-state">
    <h1>{{ label }}</h1>
  </section>`,
})
export class EmptyPageComponent {
  protected readonly label = inject(ActivatedRoute)
    .snapshot.pathFromRoot.map((route) => route.routeConfig?.label)
    .filter(Boolean)
    .at(-1);
}
