import { Component, inject, input, linkedSignal } from '@angular/core';
import { TimeFiltersService } from '../store/time-filters.service';

/** The word after the number of hours on each button. The button for 0 hours switches the filter off. */
const WORDS: Partial<Record<number, string>> = {
  0: 'wszystkie',
  1: 'godzina',
  3: 'godziny',
  8: 'godzin',
  24: 'godziny',
};

@Component({
  selector: 'time-filters-button',
  host: { '[class.is-active]': 'isActive()' },
  template: `
    <button type="button" [attr.aria-pressed]="isActive()" (click)="onClick()">
      <span class="qv-cap">{{ label() }}</span>
    </button>
  `,
  styles: `
    :host(time-filters-button) {
      padding: 0;
    }
    button {
      height: 100%;
      padding: 0 0.625rem;
    }
  `,
})
export class TimeFiltersButtonComponent {
  private readonly timeFilters = inject(TimeFiltersService);

  readonly hours = input.required<number>();
  /** Whether a press on the active button switches the filter off. */
  readonly canTurnOffActive = input(true);
  readonly isActive = linkedSignal(() => this.hours() === this.timeFilters.hours);
  /**
   * Whether this button has just been pressed. After a press, `deactivate()` is called on all buttons, and must not
   * affect the pressed one.
   */
  private isClicked = false;

  protected label(): string {
    const hours = this.hours();
    return [hours || '', WORDS[hours]].join(' ').trim();
  }

  protected onClick(): void {
    this.isClicked = true;
    if (this.isActive() && !this.canTurnOffActive()) return;
    this.isActive.update((isActive) => !isActive);
    this.timeFilters.changeFilter(this.isActive() ? this.hours() : 0);
  }

  deactivate(): void {
    if (!this.isClicked) this.isActive.set(false);
    this.isClicked = false;
  }
}
