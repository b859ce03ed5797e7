import { Component, input } from '@angular/core';

/**
 * Shows a loading indicator while a page or list loads. If the page or list is empty, shows the text inside the
 * `preloader` element instead.
 */
@Component({
  selector: 'preloader',
  template: `
    @if (isLoading()) {
      <div class="qv-state">
        <span class="qv-unseen">Ładowanie</span>
        <img class="qv-preloader is-blinking-infinite" src="img/logo.svg" alt="" />
      </div>
    } @else if (isEmpty()) {
      <div class="qv-state empty-info"><ng-content /></div>
    }
  `,
  // This element must always be on the page, because screen readers announce only changes inside an existing `status`
  // element. While it is empty, it takes no space.
  host: { role: 'status' },
  styles: ':host(:empty) { position: absolute }',
})
export class PreloaderComponent {
  readonly isLoading = input<boolean>();
  readonly isEmpty = input<boolean>();
}
