import { Service, inject } from '@angular/core';
import type { ActivatedRouteSnapshot, CanActivate, CanActivateChild, RouterStateSnapshot } from '@angular/router';
import { AuthorizationService } from '../authorization.service';
import { NavigationService } from '../navigation/navigation.service';

/** Guards the pages that move money: a player must have accepted the current terms. */
@Service()
export class NewTermsAcceptedGuardService implements CanActivate, CanActivateChild {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly navigationService = inject(NavigationService);

  canActivate(_route: ActivatedRouteSnapshot, state: RouterStateSnapshot): boolean {
    if (!this.authorizationService.isLoggedInAsPlayer()) return true;
    if (this.authorizationService.checkNewTermsHasBeenAccepted()) return true;
    void this.navigationService.navigateToAcceptNewTerms(state.url);
    return false;
  }
  canActivateChild(route: ActivatedRouteSnapshot, state: RouterStateSnapshot): boolean {
    return this.canActivate(route, state);
  }
}
