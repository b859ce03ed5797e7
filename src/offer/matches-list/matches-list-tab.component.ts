import { Component, input, model, output } from '@angular/core';
import type { MatchesGroup } from '../store/sort-matches.service';

/** Tabs over the groups of a matches list that shows one group at a time. */
@Component({
  selector: 'matches-list-tab',
  host: { class: 'qv-strip', role: 'group' },
  template: `
    @for (group of groups(); track group.id) {
      <button
        type="button"
        [class.is-active]="group.label === activeLabel()"
        [attr.aria-pressed]="group.label === activeLabel()"
        (click)="setGroup(group)"
      >
        @if (group.id > 0) {
          <img class="qv-ico qv-ico-sm" src="img/icons/sports/{{ group.label }}.svg" alt="" />
        }
        <span class="qv-cap">{{ group.name }}</span>
      </button>
    }
  `,
  styles: `
    /* Reserves the height of the tabs until the groups are known. */
    :host {
      min-height: 2.875rem;
    }
  `,
})
export class MatchesListTabComponent {
  readonly groups = input<readonly MatchesGroup[]>();
  readonly activeLabel = model<string>();
  readonly groupChanged = output<string>();

  protected setGroup({ label }: MatchesGroup): void {
    this.activeLabel.set(label);
    this.groupChanged.emit(label);
  }
}
