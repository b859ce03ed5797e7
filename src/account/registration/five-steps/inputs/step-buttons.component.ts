import { Component, inject, input, output } from '@angular/core';
import { RegistrationSender } from '../../registration-sender';

@Component({
  selector: 'step-buttons',
  template: `
    @if (hasBack()) {
      <button type="button" class="qv-btn" [disabled]="isSending()" (click)="back.emit()">Powrót</button>
    }
    <button type="submit" class="qv-btn qv-btn-main" [attr.aria-busy]="isSending()">{{ next() }}</button>
  `,
  styles: `
    :host {
      display: grid;
      grid-auto-flow: column;
      grid-auto-columns: 1fr;
      gap: var(--qv-2);
    }
    /* Keeps the alert bar from covering the buttons when they are scrolled into view. */
    button {
      scroll-margin-bottom: 3.5rem;
    }
  `,
})
export class StepButtonsComponent {
  protected readonly isSending = inject(RegistrationSender).isSending;
  readonly hasBack = input(true);
  readonly next = input('Następny');
  readonly back = output<void>();
}
