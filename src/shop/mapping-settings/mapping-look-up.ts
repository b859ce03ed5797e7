import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { filter, firstValueFrom, map, merge, skip, timeout } from 'rxjs';
import { AuthorizationService } from '../../session/authorization.service';
import { CANNOT_TELL, type Found, type Refused } from '../../session/commands';
import { DeviceKeyService } from '../../session/device-key.service';

/** The sportsbook's "no" to a device name that has a public key already. */
const TAKEN = 403;
/** Milliseconds to wait for the device to log in. A phone on which nobody is logged in never does. */
const LOGIN_LIMIT = 10_000;

/**
 * Finds out whether the device got mapped. Nothing lists the mapped devices: a mapping shows only when the device logs
 * in, as it does when the mapping page opens.
 */
export function mappingLookUp(): (name: string | null, refused?: Refused) => Promise<Found<{ name: string }>> {
  const session = inject(AuthorizationService);
  const deviceKey = inject(DeviceKeyService);
  const { terminalAuthResponse$: accepted, terminalAuthErrorResponse$: rejected } = session;
  /** The device's name, as each further login of the device has proved it; undefined where the login was refused. */
  const logins = merge(
    accepted.pipe(
      skip(1),
      map((answer) => answer?.name),
    ),
    rejected.pipe(
      skip(1),
      filter(Boolean),
      map(() => undefined),
    ),
  );
  let isLockedOut = false;
  logins.pipe(takeUntilDestroyed()).subscribe((proved) => (isLockedOut = proved === undefined));

  return async (name, refused) => {
    const wasLockedOut = isLockedOut;
    if (refused && !wasLockedOut && (refused.status !== TAKEN || deviceKey.isMapped)) return false;
    const login = firstValueFrom(logins.pipe(timeout(LOGIN_LIMIT)));
    session.refreshSession(true);
    const proved = await login;
    if (proved === undefined || proved !== name?.trim()) return false;
    // The sportsbook may let unknown devices log in, too. So a login proves the mapping only if the device's login
    // before was refused, or if its name was taken: then no other device's key passes under that name.
    return refused || wasLockedOut ? { name: proved } : CANNOT_TELL;
  };
}
