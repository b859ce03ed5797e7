import { Service, inject } from '@angular/core';
import {
  type ActivatedRouteSnapshot,
  type CanActivate,
  type CanActivateChild,
  Router,
  type UrlTree,
} from '@angular/router';
import { environment } from '../../environments/environment';
import { VirtualSports } from '../../environments/virtual-sports.enum';
import type { VirtualSportData } from './leap.service';

/**
 * Blocks virtual games that this installation doesn't offer. If the app was started with the URL of such a game, the
 * guard redirects to another page.
 */
@Service()
export class VirtualSportsGuard implements CanActivate, CanActivateChild {
  private readonly router = inject(Router);

  canActivate({ data }: Pick<ActivatedRouteSnapshot, 'data'>): boolean | UrlTree {
    const { sport } = data as VirtualSportData;
    if (isOffered(sport)) return true;
    if (this.router.lastSuccessfulNavigation()) return false;
    return this.router.parseUrl(isOffered(VirtualSports.Racing) ? '/pl/sporty-wirtualne' : '/pl');
  }
  canActivateChild(route: ActivatedRouteSnapshot): boolean | UrlTree {
    return this.canActivate(route);
  }
}

const isOffered = (sport?: VirtualSports): boolean =>
  sport !== undefined && environment.enabledVirtualSports.includes(sport);
