import { Component, inject, signal } from '@angular/core';
import { RouterLink } from '@angular/router';
import { HelperService } from '../../core/device/helper.service';
import { TablesorterService } from '../../ui/lists/tablesorter.service';
import { ResultsService } from '../../offer/store/results.service';
import { MyBetsFiltersService } from '../../ui/lists/my-bets-filters.service';
import type { SportsGroup } from '../../records/sports-group.model';
import { PreloaderComponent } from '../../ui/views/preloader.component';
import { ResultsSportsGroupComponent } from './results-sports-group.component';

/** The sports that have settled matches. */
@Component({
  selector: 'results-sports',
  imports: [PreloaderComponent, ResultsSportsGroupComponent, RouterLink],
  template: `
    @if (hasFailed()) {
      <p class="qv-banner is-error" role="alert">Problemy z połączeniem</p>
    }
    @for (group of sportsGroups(); track group.id) {
      @if (group.name) {
        <a [routerLink]="addressOf(group)"><results-sports-group [sportsGroup]="group" /></a>
      }
    } @empty {
      <preloader [isLoading]="isLoading()" [isEmpty]="!hasFailed()">Lista jest pusta</preloader>
    }
  `,
  styles: `
    .qv-banner {
      margin: var(--qv-4);
    }
  `,
})
export class ResultsSportsComponent {
  private readonly helper = inject(HelperService);
  private readonly sorter = inject(TablesorterService);

  protected readonly sportsGroups = signal<readonly SportsGroup[]>([]);
  protected readonly isLoading = signal(true);
  protected readonly hasFailed = signal(false);

  constructor() {
    inject(MyBetsFiltersService).hide();
    inject(ResultsService)
      .getSports()
      .then(
        (groups) => {
          this.sorter.sortBy(groups, 'position');
          this.sportsGroups.set(groups);
        },
        () => this.hasFailed.set(true),
      )
      .finally(() => this.isLoading.set(false));
  }

  protected addressOf({ id, name, type }: SportsGroup): (string | number)[] {
    const branch = type === 'virtual' ? '/pl/wyniki/wirtualne' : '/pl/wyniki';
    return [branch, id, this.helper.stringToUrl(name) || '-'];
  }
}
