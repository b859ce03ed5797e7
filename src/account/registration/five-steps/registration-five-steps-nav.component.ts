import { Component, inject } from '@angular/core';
import { RegistrationSender } from '../registration-sender';
import { RegistrationFiveStepsService, registrationFiveStepsTabs } from './registration-five-steps.service';

@Component({
  selector: 'button[registration-five-steps-nav-item]',
  template: `<span class="qv-cap"><ng-content /></span>`,
  styles: `
    :host {
      display: flex;
      flex: 1 1 auto;
      min-width: 0;
      min-height: var(--qv-tap);
      padding-top: var(--qv-1);
      border-top: 3px solid var(--qv-line-firm);
      font-size: var(--qv-text-xs);
      font-weight: var(--qv-medium);
      color: var(--qv-ink-3);
      cursor: default;
    }
    span {
      overflow: hidden;
      text-overflow: ellipsis;
      white-space: nowrap;
    }
    :host(.is-done) {
      border-color: var(--qv-ink);
      color: var(--qv-ink);
      cursor: pointer;
    }
    :host(.is-current) {
      flex-shrink: 0;
      border-color: var(--qv-accent);
      color: var(--qv-accent);
      font-weight: var(--qv-bold);
    }
  `,
})
export class RegistrationFiveStepsNavItemComponent {}

/** The navigation between the tabs of a registration. The player can return to completed tabs. */
@Component({
  selector: 'registration-five-steps-nav',
  imports: [RegistrationFiveStepsNavItemComponent],
  template: `
    @for (item of items; track item.tab) {
      <button
        type="button"
        registration-five-steps-nav-item
        [class]="getNavItemCSSClass(item.tab)"
        [disabled]="item.tab > state.currentTab() || isSending()"
        [attr.aria-current]="item.tab === state.currentTab() ? 'step' : null"
        (click)="onClickNavItem(item.tab)"
      >
        {{ item.label }}
      </button>
    }
  `,
  styles: `
    :host {
      display: flex;
      gap: var(--qv-1);
      margin-bottom: calc(var(--qv-3) * -1);
    }
  `,
})
export class RegistrationFiveStepsNavComponent {
  protected readonly state = inject(RegistrationFiveStepsService);
  protected readonly isSending = inject(RegistrationSender).isSending;
  protected readonly items = [
    { tab: registrationFiveStepsTabs.Basic, label: 'podstawowe' },
    { tab: registrationFiveStepsTabs.Address, label: 'Adres' },
    { tab: registrationFiveStepsTabs.Documents, label: 'dokumenty' },
    { tab: registrationFiveStepsTabs.Additional, label: 'dodatkowe' },
    { tab: registrationFiveStepsTabs.Login, label: 'login' },
  ];

  protected getNavItemCSSClass(tab: number): string {
    const current = this.state.currentTab();
    return `sb-point${tab < current ? ' is-done' : tab === current ? ' is-current' : ''}`;
  }

  protected onClickNavItem(tab: number): void {
    if (tab < this.state.currentTab()) this.state.show(tab);
  }
}
