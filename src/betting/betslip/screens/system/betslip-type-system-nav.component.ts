import { Component, inject } from '@angular/core';
import { SystemsTabService } from './systems-tab.service';

@Component({
  selector: 'betslip-type-system-nav',
  template: `
    <div class="qv-strip">
      @for (state of tabs.systemTabStates(); track state.id) {
        <button
          type="button"
          class="btn-sb-{{ state.name.toLowerCase() }}"
          [class.is-active]="state.active"
          [attr.aria-pressed]="state.active"
          (click)="tabs.setActiveSystemsTab(state.id)"
        >
          {{ state.name }}
          @if (state.error) {
            <img src="img/icons/alert-round-red.svg" alt="alert" width="16" height="16" />
          }
        </button>
      }
    </div>
  `,
  styles: `
    .qv-strip > * {
      flex: 1;
      justify-content: center;
    }
  `,
})
export class BetslipTypeSystemNavComponent {
  protected readonly tabs = inject(SystemsTabService);
}
