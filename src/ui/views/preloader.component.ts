import { Component, input } from '@angular/core';

/** Stands where content will appear: shows the waiting sign, or the text between its tags when nothing came. */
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
  // This element is always on the page: screen readers tell only of what is put into a status that was there before.
  // Empty, it takes no place in the grid around it.
  host: { role: 'status' },
  styles: ':host(:empty) { position: absolute }',
})
export class PreloaderComponent {
  readonly isLoading = input<boolean>();
  readonly isEmpty = input<boolean>();
}
