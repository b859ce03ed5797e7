/*
 * Joins the names of all crumbs into one heading text. The crumbs come from the router state and
 * the names from the loaded sports groups, and the title is computed again when either changes. A
 * new manager without stored groups is enough here, because the method it is used for works on its
 * arguments alone.
 */
import { Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { selectBreadcrumbWithoutBlacklisted, selectSubPage } from '../../core/router-state/router-selectors';
import { RouterStore } from '../../core/router-state/router-store.service';
import { SportsGroupsService } from '../store/sports-groups.service';
import { BreadcrumbManager } from './breadcrumb-manager';

/**
 * The title of an offer page, for screen readers only. On the screen, the highlighted entries of the header show which
 * page is open.
 */
@Component({
  selector: 'page-title',
  template: `<h1 class="qv-unseen">{{ title() }}</h1>`,
  styles: `
    /* Match pages have a title of their own, so this one is hidden there. */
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
  /**
   * A crumb shows its `label` if it has no group name: the section itself, groups that haven't
   * loaded, and groups in the virtual section, for which an empty list is passed. If group 5 is
   * named "Football", the crumbs "Offer" and "w5" give "Offer, Football".
   */
  protected readonly title = computed(() =>
    new BreadcrumbManager()
      .unSanitizeSportsGroupsLabels(this.groups() ?? [], [], this.crumbs(), this.subPage())
      .map(({ label, unsanitizedLabel }) => unsanitizedLabel || label)
      .join(', '),
  );
}
