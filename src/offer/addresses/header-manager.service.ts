import { DOCUMENT, DestroyRef, Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { filter, take } from 'rxjs';
import type { Crumb } from '../../core/router-state/router-state';
import { selectBreadcrumbAndSubPage } from '../../core/router-state/router-selectors';
import { RouterStore } from '../../core/router-state/router-store.service';
import { HelperService } from '../../core/text/helper.service';
import { SportsGroupsService } from '../store/sports-groups.service';

/**
 * The web page around the app can have a header of its own. This service gives that header CSS classes for the open
 * section.
 */
@Service()
export class HeaderManagerService {
  private readonly header = inject(DOCUMENT).querySelector('body > header');
  private readonly sportsGroupsService = inject(SportsGroupsService);
  private readonly helperService = inject(HelperService);
  readonly backgroundDefaultClass = `background-default-${1 + Math.floor(Math.random() * 4)}`;

  constructor() {
    if (!this.header) return;
    inject(RouterStore)
      .select(selectBreadcrumbAndSubPage)
      .pipe(takeUntilDestroyed(inject(DestroyRef)))
      .subscribe(({ breadcrumb, subPage }) => {
        this.manageCssClasses(breadcrumb, subPage);
        this.managePrematchesAndLiveCssClasses(breadcrumb, subPage);
      });
  }

  private manageCssClasses(breadcrumb: Crumb[], subPage?: string): void {
    const names = breadcrumb.length ? ['subpage', this.backgroundDefaultClass, `background-${subPage ?? ''}`] : [];
    this.header?.setAttribute('class', names.join(' '));
  }

  private managePrematchesAndLiveCssClasses(breadcrumb: Crumb[], subPage?: string): void {
    const ids = breadcrumb.at(-1)?.routerParams.filter((param) => this.helperService.isNumeric(param)) ?? [];
    if (!ids.length || (subPage !== 'pre-matches' && subPage !== 'live')) return;
    this.sportsGroupsService
      .getFlattenedData()
      .pipe(
        filter((groups) => !!groups),
        take(1),
      )
      .subscribe((groups) => {
        const labels = groups.filter(({ id }) => ids.includes(String(id))).map(({ label }) => label);
        this.header?.classList.add(...labels.filter(Boolean));
      });
  }
}
