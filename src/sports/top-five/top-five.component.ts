import { Component } from '@angular/core';
import { MatchesListTabComponent } from '../../offer/matches-list/matches-list-tab.component';
import { MatchesListComponent } from '../../offer/matches-list/matches-list.component';
import { keptChoice } from '../../session/navigation/page-memory.service';

/** The coming matches that the operator puts first. */
@Component({
  selector: 'top-five',
  imports: [MatchesListComponent, MatchesListTabComponent],
  host: { class: 'qv-group' },
  template: `
    <h2 class="qv-title">Najlepsze zakłady</h2>
    <matches-list-tab [groups]="list.groups()" [activeLabel]="activeLabel()" (groupChanged)="activeLabel.set($event)" />
    <matches-list
      #list
      [top]="true"
      [limit]="10"
      sortBy="rank"
      [showGroups]="[activeLabel()]"
      [headersVisible]="false"
    />
  `,
  styles: `
    :host {
      display: block;
    }
  `,
})
export class TopFiveComponent {
  protected readonly activeLabel = keptChoice('top-five', 'top');
}
