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
 * True if the app has opened this dialog because somebody logged in with the password of an unfinished registration.
 * The parameter `hasLoggedIn` alone proves nothing, because anybody can type it into the URL.
 */
export const goesOnAfterLogin = ({ params }: ActivatedRouteSnapshot, dialogs: DialogOutletService): boolean =>
  !!params['hasLoggedIn'] && dialogs.hasOpened('register-two-steps');

/** Redirects to the kind of registration that this device offers. Players who are logged in can't register. */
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
   * The kind of registration that this device offers. Terminals use the one without pictures of documents, because
   * customers don't have such pictures with them.
   */
  private get typeOfDevice(): RegistrationType {
    if (isSelfService(this.settings)) return RegistrationType.TwoSteps;
    return config.customEnvironment?.registrationType ?? RegistrationType.OneStep;
  }
}
