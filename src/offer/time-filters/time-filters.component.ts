import { Component, input, viewChildren } from '@angular/core';
import { TimeFiltersButtonComponent } from './time-filters-button.component';

/** Buttons that limit the lists to matches that start in the next few hours. The choice applies to the whole app. */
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

  /** Called after a press on any of the buttons. Deactivates all buttons except the pressed one. */
  protected deactivateAll(): void {
    for (const button of this.buttons()) button.deactivate();
  }
}
