import { Component, inject, input, output } from '@angular/core';
import { RegistrationSender } from '../../registration-sender';

/** The "back" and "next" buttons at the end of each tab of a registration. */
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
    /* When the buttons are scrolled into view, the alert bar must not cover them. */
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
