import { Service, inject } from '@angular/core';
import type { ActivatedRouteSnapshot, CanActivate } from '@angular/router';
import { config } from '../../environments/config';
import { installation } from '../../environments/installation';
import { RegistrationType } from '../../environments/registrations.enums';
import { AuthorizationService } from '../../session/authorization.service';
import { NavigationService } from '../../session/navigation/navigation.service';

/** Leads every registration to the one that this build offers; players have no use for any. */
@Service()
export class RegistrationGuard implements CanActivate {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly navigationService = inject(NavigationService);

  canActivate({ data }: ActivatedRouteSnapshot): boolean {
    if (this.authorizationService.isLoggedInAsPlayer()) return false;
    const offered =
      installation.registrationType ?? config.customEnvironment?.registrationType ?? RegistrationType.OneStep;
    if (data['registration'] === offered) return true;
    void this.navigationService.navigateToRegister(offered);
    return false;
  }
}
