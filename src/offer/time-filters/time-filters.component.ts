import { Component, input, viewChildren } from '@angular/core';
import { TimeFiltersButtonComponent } from './time-filters-button.component';

/** Narrows the pre-match lists to what starts soon. The choice holds for the whole app. */
@Component({
  selector: 'time-filters',
  imports: [TimeFiltersButtonComponent],
  host: { class: 'qv-strip', role: 'group', 'aria-label': 'Filtr czasu' },
  template: `
    @for (hours of choices; track hours) {
      <time-filters-button [hours]="hours" [canTurnOffActive]="canTurnOffActive()" (click)="deactivateAll()" />
    }
  `,
})
export class TimeFiltersComponent {
  readonly canTurnOffActive = input(true);
  protected readonly choices = [0, 24, 8, 3, 1];
  private readonly buttons = viewChildren(TimeFiltersButtonComponent);

  /**
   * Runs after every press on a button of the time filter, and resets all others: the pressed one has changed itself by
   * then.
   */
  protected deactivateAll(): void {
    for (const button of this.buttons()) button.deactivate();
  }
}
