import { Component, input } from '@angular/core';

/** A placeholder for content: shows the loading indicator, or the text between its tags if there is no content. */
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
  // This element is always on the page: screen readers announce only what is added to a status that was already there.
  // While empty, it takes no place in the grid around it.
  host: { role: 'status' },
  styles: ':host(:empty) { position: absolute }',
})
export class PreloaderComponent {
  readonly isLoading = input<boolean>();
  readonly isEmpty = input<boolean>();
}
