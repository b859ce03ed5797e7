import { Component, input } from '@angular/core';

/** A button that chooses a bonus for the deposit, or none. */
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
