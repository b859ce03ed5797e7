import { inject } from '@angular/core';
import { type Observable, auditTime, combineLatest, distinctUntilChanged, map, scan, startWith } from 'rxjs';
import { CmsService } from '../../../core/content/cms.service';
import { type Reading, reading } from '../../../core/requests/loaded';
import type { PaymentMethod } from '../../../records/payments.model';
import { AuthorizationService } from '../../../session/authorization.service';
import { PlayerSession } from '../../../session/player-session';
import { serverMessage } from '../../../ui/forms/server-messages';
import { PaymentService } from '../payment.service';

export interface DepositOffer {
  /** Deposit methods for a player who is logged in; empty for guests. */
  methods: readonly PaymentMethod[];
  /** Names of the deposit methods whose logos guests see; empty for players who are logged in. */
  logos: readonly string[];
  isEmpty: boolean;
}

/** Loads the deposit methods, and reloads them when somebody logs in or out. */
export function depositOffer(): Reading<DepositOffer> {
  const paymentService = inject(PaymentService);
  const cmsService = inject(CmsService);
  const read = (isLoggedIn: boolean): Observable<DepositOffer> =>
    isLoggedIn
      ? paymentService.getDepositMethods().pipe(map((methods) => ({ methods, logos: [], isEmpty: !methods.length })))
      : cmsService.getPaymentsDescriptions().pipe(
          map((document) => ({
            methods: [],
            logos: document?.flatMap(({ name }) => name || []) ?? [],
            isEmpty: !document,
          })),
        );
  paymentService.readDocuments();
  return reading({ params: loginChanges(), read: ({ isLoggedIn }) => read(isLoggedIn), explain: serverMessage });
}

/**
 * Emits when somebody logs in or out. Repeated login states are filtered out, because reloading the methods would close
 * a form that is being filled in.
 */
function loginChanges(): Observable<{ isLoggedIn: boolean }> {
  const players = inject(PlayerSession).changed$.pipe(
    scan((count) => count + 1, 0),
    startWith(0),
  );
  const isLoggedIn = inject(AuthorizationService).isLoggedIn.pipe(map(Boolean), distinctUntilChanged());
  // Emits only once per login, although a login changes both the player and the login state.
  return combineLatest({ isLoggedIn, players }).pipe(auditTime(0));
}
