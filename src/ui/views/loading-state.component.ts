import { Component, computed, input, output } from '@angular/core';
import { type Loaded, valueOf } from '../../core/requests/loaded';
import { PreloaderComponent } from './preloader.component';

/**
 * Shows that data are loading, that loading has failed, or that there are no data. In the last case, the text between
 * the tags is shown.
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
  /**
   * Whether there are no data to show. By default, this is the case if the loaded value is missing or an empty list.
   */
  readonly isEmpty = input<boolean>();
  readonly retry = output<void>();

  protected readonly isBare = computed(() => {
    const value = valueOf(this.of());
    return this.isEmpty() ?? (Array.isArray(value) ? !value.length : value === undefined || value === null);
  });
}
