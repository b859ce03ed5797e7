import { Service, inject } from '@angular/core';
import type { ActivatedRouteSnapshot, CanActivate, CanActivateChild } from '@angular/router';
import { PageService } from '../navigation/page.service';

/** Lets everybody pass, and records which section of the app is open. */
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
