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
 * The player has just shown his password and goes on with what he has begun, maybe at a terminal. An address can't say so
 * for him.
 */
export const goesOnAfterLogin = ({ params }: ActivatedRouteSnapshot, dialogs: DialogOutletService): boolean =>
  !!params['hasLoggedIn'] && dialogs.hasOpened('register-two-steps');

/** Leads every registration to the one that this device offers; players have no use for any. */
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

  /** A terminal has no pictures of his documents to send. */
  private get typeOfDevice(): RegistrationType {
    if (isSelfService(this.settings)) return RegistrationType.TwoSteps;
    return config.customEnvironment?.registrationType ?? RegistrationType.OneStep;
  }
}
