import { Service } from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import { type Observable, filter, of, switchMap } from 'rxjs';
import { AuthorizationGuardService } from './authorization-guard.service';

/** Lets only cashiers pass: their user type is "merchant". */
@Service()
export class MerchantAuthorizationGuardService extends AuthorizationGuardService {
  private readonly kind = toObservable(this.authorizationService.userType);

  override checkIfAllowed(url: string): boolean {
    if (this.authorizationService.isLoggedInAsMerchant()) return true;
    if (this.isPersonIn) void this.navigationService.navigateToClosedModal();
    else this.openLoginModal(url);
    return false;
  }

  /** After a login this also waits for the user info, because only that contains the user type. */
  protected override known(): Observable<unknown> {
    const { isLoggedIn, userType } = this.authorizationService;
    return super
      .known()
      .pipe(switchMap(() => (isLoggedIn.value && !userType() ? this.kind.pipe(filter(() => !!userType())) : of(true))));
  }
}
