import { Service } from '@angular/core';
import type { ActivatedRouteSnapshot, CanActivate, CanActivateChild } from '@angular/router';
import { environment } from '../../environments/environment';
import type { VirtualSportData } from './leap.service';

/** Refuses games that this installation doesn't offer. */
@Service()
export class VirtualSportsGuard implements CanActivate, CanActivateChild {
  canActivate({ data }: Pick<ActivatedRouteSnapshot, 'data'>): boolean {
    const { sport } = data as VirtualSportData;
    return sport !== undefined && environment.enabledVirtualSports.includes(sport);
  }
  canActivateChild(route: ActivatedRouteSnapshot): boolean {
    return this.canActivate(route);
  }
}
