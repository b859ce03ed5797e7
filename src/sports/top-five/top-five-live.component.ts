import { Component, viewChild } from '@angular/core';
import { MatchesListTabComponent } from '../../offer/matches-list/matches-list-tab.component';
import { MatchesListComponent } from '../../offer/matches-list/matches-list.component';
import { keptChoice } from '../../session/navigation/page-memory.service';
import { shownTab } from './shown-tab';

/** The top live matches, as ranked by the operator. */
@Component({
  selector: 'top-five-live',
  imports: [MatchesListComponent, MatchesListTabComponent],
  host: { class: 'qv-group' },
  template: `
    <h2 class="qv-title">Na Żywo <span class="qv-badge">na żywo</span></h2>
    <matches-list-tab
      [groups]="list().groups()"
      [activeLabel]="shownLabel()"
      (groupChanged)="activeLabel.set($event)"
    />
    <matches-list
      [live]="true"
      [top]="true"
      [limit]="15"
      sortBy="rank"
      [showGroups]="[shownLabel()]"
      [headersVisible]="false"
      (activeLabelChanged)="activeLabel.set($event)"
    />
  `,
  styles: `
    :host {
      display: block;
    }
  `,
})
export class TopFiveLiveComponent {
  /** The label of the group of matches that the player has chosen. Empty until the list has loaded. */
  protected readonly activeLabel = keptChoice('top-five-live', '');
  protected readonly list = viewChild.required(MatchesListComponent);
  protected readonly shownLabel = shownTab(this.activeLabel, () => this.list().groups());
}
