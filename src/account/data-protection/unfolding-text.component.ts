import { Component, input, signal } from '@angular/core';

/** A long legal text, collapsed until the player opens it. */
@Component({
  selector: 'unfolding-text',
  template: `
    @if (isExpanded()) {
      <ng-content />
    }
    @if (!isExpanded() || canFold()) {
      <button type="button" class="qv-link" [attr.aria-expanded]="isExpanded()" (click)="isExpanded.set(!isExpanded())">
        {{ isExpanded() ? 'Pokaż mniej' : 'Pokaż więcej' }}
      </button>
    }
  `,
  styles: `
    :host {
      display: grid;
      justify-items: start;
      gap: var(--qv-4);
    }
  `,
})
export class UnfoldingTextComponent {
  readonly canFold = input(false);
  protected readonly isExpanded = signal(false);
}
