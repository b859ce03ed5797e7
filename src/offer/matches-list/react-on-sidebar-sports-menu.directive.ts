import { Directive, type OnInit, inject, input } from '@angular/core';
import {
  MatchesFilteredBySidebarSportsService,
  type SidebarFilter,
} from './matches-filtered-by-sidebar-sports.service';
import { MatchesListComponent } from './matches-list.component';

/**
 * Makes a list of matches show only the leagues or live matches that the player has selected. `SidebarSportsService`
 * stores this selection.
 */
@Directive({ selector: 'matches-list[react-on-sidebar-sports-menu]' })
export class ReactOnSidebarSportsMenuDirective implements OnInit {
  private readonly list = inject(MatchesListComponent);
  private readonly source = inject(MatchesFilteredBySidebarSportsService);
  readonly filterBy = input<readonly SidebarFilter[]>();

  constructor() {
    this.list.isReactableOnSidebarSportsMenu = true;
  }

  ngOnInit(): void {
    const filterBy = this.filterBy();
    if (!filterBy) return;
    this.source.filterBy = filterBy;
    this.list.matchesListService = this.source;
    this.list.initSubscribes();
  }
}
