import { Service, inject } from '@angular/core';
import type { ActivatedRouteSnapshot, CanActivate, CanActivateChild, RouterStateSnapshot } from '@angular/router';
import { type Observable, filter, map, merge, of, timeout } from 'rxjs';
import { GetInfoStatus } from '../../records/account.enums';
import { AuthorizationService } from '../authorization.service';
import { NavigationService } from '../navigation/navigation.service';

/** Sections that open without a login. */
const URL_AUTH_EXCEPTIONS = ['payments'];

/**
 * Milliseconds that a page waits until it is known who is logged in. Without a server that is never known, and some
 * page must open all the same.
 */
const TIMEOUT = 5_000;

/**
 * Lets only people pass who are logged in: a terminal's own account doesn't count. All others are sent to the login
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

  /** Emits once the guard can decide. */
  protected known(): Observable<unknown> {
    const { isLoggedIn, infoResponseSubject$ } = this.authorizationService;
    // After a reload it isn't known yet who is logged in. At a cashier station without a login `isLoggedIn` stays
    // undefined, but the user info says that nobody is.
    return merge(
      isLoggedIn.pipe(filter((isDecided) => isDecided !== undefined)),
      infoResponseSubject$.pipe(filter((info) => !!info && info.status !== GetInfoStatus.LOGGED)),
    );
  }

  openLoginModal(redirect: string): void {
    // The guard mustn't wait for the login dialog, which opens only after this refused navigation is over.
    if (this.navigationService.checkIfShowLoginModal())
      void this.navigationService.navigateToLogin({ queryParams: { redirect } });
  }
}
