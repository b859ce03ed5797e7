import type { FastifyInstance } from 'fastify';
import type { Account } from './accounts/account.ts';
import type { Sessions } from './accounts/sessions.ts';
import type { Coupons } from './betting/coupons.ts';
import type { Context } from './context.ts';

/** What all services of the back office share. */
export interface Office extends Context {
  sessions: Sessions;
  /** All accounts by login. */
  accounts: Map<string, Account>;
  coupons: Coupons;
}

/**
 * The paths at which the app looks for the services, as `gatewaysAt` in `src/environments/installation.ts` has them.
 */
export const gateways = ['/sportsbook', '/user-api', '/wallet-api', '/payment-api', '/site', '/cash-provider'] as const;

/**
 * Answers the requests whose paths begin with `base`. Several services may share one base, each with paths of its own.
 */
export interface Service {
  base: (typeof gateways)[number] | `/control/${string}`;
  /** Adds the routes, and whatever the demo starts with. */
  register(app: FastifyInstance, office: Office): void;
}

/**
 * What a service keeps about an account, a session or the office, made when first asked for. So a new
 * service brings its records along instead of adding fields to what all share.
 */
export function lazyState<Owner extends object, State>(make: (owner: Owner) => State): (owner: Owner) => State {
  const states = new WeakMap<Owner, { state: State }>();
  return (owner) => {
    const known = states.get(owner) ?? { state: make(owner) };
    states.set(owner, known);
    return known.state;
  };
}
