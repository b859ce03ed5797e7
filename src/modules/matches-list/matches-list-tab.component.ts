/*
 * Marks the tab whose label equals `activeLabel` and reports each tap to the parent. Marking goes
 * by label while the rows are tracked by id, so two groups with the same label would both look
 * active.
 */
import { Component, input, model, output } from '@angular/core';
import type { MatchesGroup } from '../core/offer/sort-matches.service';

/** Tabs over the groups of a matches list that shows one group at a time. */
@Component({
  selector: 'matches-list-tab',
  template: `
    <ul class="qv-strip">
      @for (group of groups(); track group.id) {
        <li [class.is-active]="group.label === activeLabel()">
          <button type="button" [attr.aria-pressed]="group.label === activeLabel()" (click)="setGroup(group)">
            <span class="qv-cap">{{ group.name }}</span>
          </button>
        </li>
      }
    </ul>
  `,
})
export class MatchesListTabComponent {
  readonly groups = input<readonly MatchesGroup[]>();
  readonly activeLabel = model<string>();
  readonly groupChanged = output<string>();

  protected setGroup({ label }: MatchesGroup): void {
    // Set before the event goes out, so that listeners already find the new label. Tapping the
    // active tab leaves the model unchanged, yet still emits `groupChanged`.
    this.activeLabel.set(label);
    this.groupChanged.emit(label);
  }
}
