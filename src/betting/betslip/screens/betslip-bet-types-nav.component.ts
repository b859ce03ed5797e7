import { Component, inject } from '@angular/core';
import { Type } from '../../../records/betslip.enums';
import { TypeService } from '../services/types/type.service';

const NAMES: Record<Type, string> = { [Type.Single]: 'singiel', [Type.Combi]: 'kombi', [Type.System]: 'system' };

/** Buttons for the bet types. If a bet type isn't available, its button shows the reason when pressed. */
@Component({
  selector: 'betslip-bet-types-nav',
  template: `
    <div class="qv-seg">
      @for (state of typeService.typeStates(); track state.id) {
        <button
          type="button"
          [class.is-active]="state.active"
          [class.disabled]="state.disabled"
          [attr.aria-pressed]="state.active"
          (click)="typeService.onChangeActiveType(state.id)"
        >
          <span class="qv-cap">{{ names[state.id] }}</span>
        </button>
      }
    </div>
  `,
  styles: `
    :host {
      display: block;
      padding: 0 var(--qv-4) var(--qv-2);
    }
    .disabled:not(.is-active) {
      color: var(--qv-ink-3);
    }
  `,
})
export class BetslipBetTypesNavComponent {
  protected readonly typeService = inject(TypeService);
  protected readonly names = NAMES;
}
