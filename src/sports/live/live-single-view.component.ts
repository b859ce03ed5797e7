import { Component } from '@angular/core';
import { SportsGroupsListComponent } from '../../offer/sports-groups-list/sports-groups-list.component';

/** The sports that have live matches. */
@Component({
  selector: 'live-single-view',
  imports: [SportsGroupsListComponent],
  template: `<sports-groups-list type="live" />`,
})
export class LiveSingleViewComponent {}
