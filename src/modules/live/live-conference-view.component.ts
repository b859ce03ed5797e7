import { Component } from '@angular/core';
import { MatchesListComponent } from '../matches-list/matches-list.component';
import { ReactOnSidebarSportsMenuDirective } from '../matches-list/react-on-sidebar-sports-menu.directive';

/** Every match in play, or those that the address names. */
@Component({
  selector: 'live-conference-view',
  imports: [MatchesListComponent, ReactOnSidebarSportsMenuDirective],
  template: `<matches-list react-on-sidebar-sports-menu [filterBy]="['matches']" [live]="true" sortBy="rank" />`,
})
export class LiveConferenceViewComponent {}
