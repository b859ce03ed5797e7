import { Service } from '@angular/core';
import { AuthorizationGuardService } from './authorization-guard.service';

/** Merchants only. */
@Service()
export class MerchantAuthorizationGuardService extends AuthorizationGuardService {
  override checkIfAllowed(url: string): boolean {
    if (this.authorizationService.isLoggedInAsMerchant()) return true;
    if (this.authorizationService.isLoggedInAsPlayer()) void this.navigationService.navigateToClosedModal();
    else this.openLoginModal(url);
    return false;
  }
}
