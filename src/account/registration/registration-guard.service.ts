import { Service, inject } from '@angular/core';
import type { ActivatedRouteSnapshot, CanActivate } from '@angular/router';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';
import { SettingsService } from '../../core/sportsbook/settings.service';
import { config } from '../../environments/config';
import { installation } from '../../environments/installation';
import { RegistrationType } from '../../environments/registrations.enums';
import { AuthorizationService } from '../../session/authorization.service';
import { isSelfService } from '../../session/cashier-station';
import { NavigationService } from '../../session/navigation/navigation.service';

/**
 * Whether the app has opened this registration after a login, to be finished on any device. `hasLoggedIn` in the URL
 * isn't enough: only the app can know that the player has just given his password.
 */
export const goesOnAfterLogin = ({ params }: ActivatedRouteSnapshot, dialogs: DialogOutletService): boolean =>
  !!params['hasLoggedIn'] && dialogs.hasOpened('register-two-steps');

/** Leads to the kind of registration that this device offers; players who are logged in get none. */
@Service()
export class RegistrationGuard implements CanActivate {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly dialogs = inject(DialogOutletService);
  private readonly navigationService = inject(NavigationService);
  private readonly settings = inject(SettingsService);

  canActivate(route: ActivatedRouteSnapshot): boolean {
    if (this.authorizationService.isLoggedInAsPlayer()) return false;
    const offered = installation.registrationType ?? this.typeOfDevice;
    if (route.data['registration'] === offered || goesOnAfterLogin(route, this.dialogs)) return true;
    void this.navigationService.navigateToRegister(offered);
    return false;
  }

  /**
   * The kind of registration that this device offers: at a terminal the one without pictures of documents, which nobody
   * has with him there.
   */
  private get typeOfDevice(): RegistrationType {
    if (isSelfService(this.settings)) return RegistrationType.TwoSteps;
    return config.customEnvironment?.registrationType ?? RegistrationType.OneStep;
  }
}
