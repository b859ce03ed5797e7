import { Component, input } from '@angular/core';

/** Stands where content will appear: the waiting sign, or the host's text when nothing came. */
@Component({
  selector: 'preloader',
  template: `
    @if (isLoading()) {
      <div class="qv-state">
        <img class="qv-preloader is-blinking-infinite" src="img/logo.svg" alt="Quorva logo" />
      </div>
    } @else if (isEmpty()) {
      <div class="qv-state empty-info"><ng-content /></div>
    }
  `,
  // With nothing to say it takes no place in its host's grid either.
  styles: ':host(:empty) { display: none }',
})
export class PreloaderComponent {
  readonly isLoading = input<boolean>();
  readonly isEmpty = input<boolean>();
}
