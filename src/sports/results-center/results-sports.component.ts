import { Component, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { HelperService } from '../../core/text/helper.service';
import { onAppResume } from '../../core/live/on-app-resume';
import { reading } from '../../core/requests/loaded';
import { TablesorterService } from '../../ui/lists/tablesorter.service';
import { ResultsService } from '../../offer/store/results.service';
import { MyBetsFiltersService } from '../../ui/lists/my-bets-filters.service';
import type { SportsGroup } from '../../records/sports-group.model';
import { LoadingStateComponent } from '../../ui/views/loading-state.component';
import { ResultsSportsGroupComponent } from './results-sports-group.component';
import { TapOnceDirective } from '../../ui/views/tap-once.directive';

/** The sports that have settled matches. */
@Component({
  selector: 'results-sports',
  imports: [LoadingStateComponent, ResultsSportsGroupComponent, RouterLink, TapOnceDirective],
  template: `
    <loading-state [of]="sportsGroups.state()" (retry)="sportsGroups.reload()">Lista jest pusta</loading-state>
    @for (group of sportsGroups.value(); track group.id) {
      @if (group.name) {
        <a appTapOnce [routerLink]="addressOf(group)"><results-sports-group [sportsGroup]="group" /></a>
      }
    }
  `,
})
export class ResultsSportsComponent {
  private readonly helper = inject(HelperService);
  private readonly sorter = inject(TablesorterService);
  private readonly results = inject(ResultsService);

  protected readonly sportsGroups = reading({ read: () => this.getSports(), retry: true });

  constructor() {
    inject(MyBetsFiltersService).hide();
    onAppResume(() => this.sportsGroups.reload());
  }

  private async getSports(): Promise<SportsGroup[]> {
    const groups = await this.results.getSports();
    this.sorter.sortBy(groups, 'position');
    return groups;
  }

  protected addressOf({ id, name, type }: SportsGroup): (string | number)[] {
    const branch = type === 'virtual' ? '/pl/wyniki/wirtualne' : '/pl/wyniki';
    return [branch, id, this.helper.stringToUrl(name) || '-'];
  }
}
