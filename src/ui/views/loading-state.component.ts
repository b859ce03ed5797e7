import { Component, computed, input, output } from '@angular/core';
import { type Loaded, valueOf } from '../../core/requests/loaded';
import { PreloaderComponent } from './preloader.component';

/**
 * Shown above the rows that a screen loads: says that they are loading, that there are none (in the words between its
 * tags), or that loading failed, with a button to try again. Otherwise it shows nothing.
 */
@Component({
  selector: 'loading-state',
  imports: [PreloaderComponent],
  template: `
    @let now = of();
    @if (now.state === 'failed') {
      <div class="failure">
        <div class="qv-banner is-error">
          <p role="alert">{{ now.reason }}</p>
          <button type="button" class="qv-btn qv-btn-sm" (click)="retry.emit()">Spróbuj ponownie</button>
        </div>
      </div>
    } @else {
      <preloader [isLoading]="now.state === 'loading' && isBare()" [isEmpty]="isBare()"><ng-content /></preloader>
    }
  `,
  styles: `
    :host {
      display: contents;
    }
    .failure {
      padding: var(--qv-4);
    }
    button {
      background: var(--qv-surface);
    }
  `,
})
export class LoadingStateComponent {
  readonly of = input.required<Loaded<unknown>>();
  /** Whether the screen has nothing to show. Needed only where the loaded value doesn't say so. */
  readonly isEmpty = input<boolean>();
  readonly retry = output<void>();

  protected readonly isBare = computed(() => {
    const value = valueOf(this.of());
    return this.isEmpty() ?? (Array.isArray(value) ? !value.length : value === undefined || value === null);
  });
}
