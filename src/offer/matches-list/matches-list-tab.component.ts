/*
 * Draws one toggle button for each group and marks the one whose label equals `activeLabel`. A tap
 * stores the group's label there and then reports it through `groupChanged`.
 */
import { Component, input, model, output } from '@angular/core';
import type { MatchesGroup } from '../store/sort-matches.service';

/** Tabs of a list of matches that shows one group at a time. */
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
    /* There is one tab for each group of matches. Until the groups are known, this reserves the tabs' height, so that
       the page doesn't jump. */
    :host {
      min-height: 2.875rem;
    }
  `,
})
export class MatchesListTabComponent {
  /**
   * Undefined until the groups are known; no buttons are drawn then.
   */
  readonly groups = input<readonly MatchesGroup[]>();
  readonly activeLabel = model<string>();
  readonly groupChanged = output<string>();

  protected setGroup({ label }: MatchesGroup): void {
    this.activeLabel.set(label);
    // Emits on a tap on the active tab as well, whereas `activeLabel` reports a change only if the
    // label differs.
    this.groupChanged.emit(label);
  }
}
