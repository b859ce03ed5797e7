import { Service, inject } from '@angular/core';
import type { ActivatedRouteSnapshot, CanActivate, CanActivateChild, RouterStateSnapshot } from '@angular/router';
import { type Observable, filter, map, merge, of, timeout } from 'rxjs';
import { GetInfoStatus } from '../../records/account.enums';
import { AuthorizationService } from '../authorization.service';
import { NavigationService } from '../navigation/navigation.service';

/** Sections that guests may open. */
const URL_AUTH_EXCEPTIONS = ['payments'];

/** Milliseconds that a page waits for the server to say who is logged in. After that, the visitor counts as a guest. */
const TIMEOUT = 5_000;

/**
 * Opens pages only for people who are logged in. A terminal's own account doesn't count. Everybody else gets the login
 * dialog.
 */
@Service()
export class AuthorizationGuardService implements CanActivate, CanActivateChild {
  protected readonly authorizationService = inject(AuthorizationService);
  protected readonly navigationService = inject(NavigationService);

  canActivate(route: ActivatedRouteSnapshot, state: RouterStateSnapshot): Observable<boolean> {
    if (URL_AUTH_EXCEPTIONS.includes(route.data['subPage'] as string)) return of(true);
    return this.checkIfUserIsLoggedIn(state.url);
  }
  canActivateChild(route: ActivatedRouteSnapshot, state: RouterStateSnapshot): Observable<boolean> {
    return this.canActivate(route, state);
  }

  checkIfUserIsLoggedIn(url: string): Observable<boolean> {
    return this.known().pipe(
      timeout({ first: TIMEOUT, with: () => of(false) }),
      map(() => this.checkIfAllowed(url)),
    );
  }

  checkIfAllowed(url: string): boolean {
    const allowed = this.isPersonIn;
    if (!allowed) this.openLoginModal(url);
    return allowed;
  }

  protected get isPersonIn(): boolean {
    return !!this.authorizationService.isLoggedIn.value && !this.authorizationService.isLoggedInAsTerminal();
  }

  /** Emits when it is known whether anybody is logged in. */
  protected known(): Observable<unknown> {
    const { isLoggedIn, infoResponseSubject$ } = this.authorizationService;
    // At a cashier station where nobody has logged in, `isLoggedIn` stays undefined. There, only the user info says
    // that nobody is logged in.
    return merge(
      isLoggedIn.pipe(filter((isDecided) => isDecided !== undefined)),
      infoResponseSubject$.pipe(filter((info) => !!info && info.status !== GetInfoStatus.LOGGED)),
    );
  }

  openLoginModal(redirect: string): void {
    // The guard must not wait for the login dialog, because the dialog opens only after the guard has refused the
    // current navigation.
    if (this.navigationService.checkIfShowLoginModal())
      void this.navigationService.navigateToLogin({ queryParams: { redirect } });
  }
}
