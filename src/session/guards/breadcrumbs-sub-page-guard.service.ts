import { Service, inject } from '@angular/core';
import type { ActivatedRouteSnapshot, CanActivate, CanActivateChild } from '@angular/router';
import { PageService } from '../navigation/page.service';

/** A guard that refuses nobody: it notes which section is opened. */
@Service()
export class BreadcrumbsSubPageGuardService implements CanActivate, CanActivateChild {
  private readonly pageService = inject(PageService);

  canActivate(route: ActivatedRouteSnapshot): boolean {
    this.pageService.subPage = route.data['subPage'] as string | undefined;
    return true;
  }
  canActivateChild(route: ActivatedRouteSnapshot): boolean {
    return this.canActivate(route);
  }
}
