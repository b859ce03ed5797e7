import { Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { selectBreadcrumbWithoutBlacklisted, selectSubPage } from '../../core/router-state/router-selectors';
import { RouterStore } from '../../core/router-state/router-store.service';
import { SportsGroupsService } from '../store/sports-groups.service';
import { BreadcrumbManager } from './breadcrumb-manager';

/** Names a page of the offer to those who hear it; those who see it are told by the marked entries of the header. */
@Component({
  selector: 'page-title',
  template: `<h1 class="qv-unseen">{{ title() }}</h1>`,
  styles: `
    /* Hidden beside a match, which has a title of its own. */
    :host:has(~ single-match-view, ~ single-match-terminal-view) {
      display: none;
    }
  `,
})
export class PageTitleComponent {
  private readonly state = inject(RouterStore);
  private readonly groups = toSignal(inject(SportsGroupsService).getFlattenedData(), { initialValue: [] });
  private readonly subPage = toSignal(this.state.select(selectSubPage));
  private readonly crumbs = toSignal(this.state.select(selectBreadcrumbWithoutBlacklisted), { initialValue: [] });
  protected readonly title = computed(() =>
    new BreadcrumbManager()
      .unSanitizeSportsGroupsLabels(this.groups() ?? [], [], this.crumbs(), this.subPage())
      .map(({ label, unsanitizedLabel }) => unsanitizedLabel || label)
      .join(', '),
  );
}
