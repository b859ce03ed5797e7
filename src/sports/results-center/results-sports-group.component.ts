import { Component, input } from '@angular/core';
import type { SportsGroup } from '../../records/sports-group.model';

@Component({
  selector: 'results-sports-group',
  host: { '[class.is-virtual]': "sportsGroup().type === 'virtual'" },
  template: `
    <i class="fs fs-{{ sportsGroup().label }}"></i>
    <span>{{ sportsGroup().name }}</span>
    <img class="qv-ico qv-ico-sm" src="img/icons/arrow-right-white.png" alt="" />
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: var(--qv-3);
      min-height: var(--qv-button);
      padding: 0 var(--qv-4);
      box-shadow: inset 0 -1px var(--qv-line);
      font-weight: var(--qv-medium);
    }
    :host(:active) {
      background: var(--qv-fill);
    }
    i {
      font-size: 1.25rem;
    }
    img {
      margin-left: auto;
    }
  `,
})
export class ResultsSportsGroupComponent {
  readonly sportsGroup = input.required<SportsGroup>();
}
