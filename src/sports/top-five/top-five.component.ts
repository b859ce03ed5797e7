import { Component, inject, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { interval } from 'rxjs';
import { config } from '../../environments/config';
import { MatchesListTabComponent } from '../../offer/matches-list/matches-list-tab.component';
import { MatchesListComponent } from '../../offer/matches-list/matches-list.component';
import { TimeFiltersService } from '../../offer/store/time-filters.service';
import { AppType } from '../../records/app.enums';
import { keptChoice } from '../../session/navigation/page-memory.service';
import { shownTab } from './shown-tab';

const UPDATE_INTERVAL = 180_000;

/** The top upcoming matches, as ranked by the operator. */
@Component({
  selector: 'top-five',
  imports: [MatchesListComponent, MatchesListTabComponent],
  host: { class: 'qv-group' },
  template: `
    <h2 class="qv-title">Najlepsze zakłady</h2>
    <matches-list-tab
      [groups]="list().groups()"
      [activeLabel]="shownLabel()"
      (groupChanged)="activeLabel.set($event)"
    />
    <matches-list [top]="true" [limit]="10" sortBy="rank" [showGroups]="[shownLabel()]" [headersVisible]="false" />
  `,
  styles: `
    :host {
      display: block;
    }
  `,
})
export class TopFiveComponent {
  protected readonly activeLabel = keptChoice('top-five', 'top');
  protected readonly list = viewChild.required(MatchesListComponent);
  protected readonly shownLabel = shownTab(this.activeLabel, () => this.list().groups());

  constructor() {
    const timeFilters = inject(TimeFiltersService);
    // On terminals, resets the time filter of the previous customer. Otherwise, it would still apply to the list of
    // sports beside the page.
    if (config.app === AppType.terminal && timeFilters.hours) timeFilters.changeFilter(0);
    // Reloads the list at intervals. Matches are removed when they start, and live updates don't add new ones.
    interval(UPDATE_INTERVAL)
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.list().onAppResume());
  }
}
