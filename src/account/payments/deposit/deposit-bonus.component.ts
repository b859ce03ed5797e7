import { Component, input } from '@angular/core';

/** A button for choosing a bonus, or for a deposit without a bonus. */
@Component({
  selector: 'deposit-bonus',
  template: `
    <button type="button" class="qv-btn" [class.is-highlited]="isActive()" [attr.aria-pressed]="isActive()">
      {{ title() || 'BEZ Bonusu' }}
    </button>
  `,
  styles: `
    :host {
      display: grid;
    }
    button {
      min-height: var(--qv-tap);
      padding: var(--qv-1) var(--qv-2);
      font-size: var(--qv-text-sm);
      line-height: var(--qv-lh-tight);
    }
  `,
})
export class DepositBonusComponent {
  readonly title = input('');
  readonly isActive = input(false);
}
