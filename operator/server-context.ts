import type { FastifyInstance } from 'fastify';
import type { Account } from './accounts/account.ts';
import type { Sessions } from './accounts/sessions.ts';
import type { Coupons } from './betting/coupons.ts';
import type { Context } from './context.ts';

/** What all services of the stand-in server share. */
export interface ServerContext extends Context {
  sessions: Sessions;
  /** All accounts by login. */
  accounts: Map<string, Account>;
  coupons: Coupons;
}

/**
 * The base paths of the services. They must match `gatewaysAt` in `src/environments/installation.ts`, which the app
 * uses.
 */
export const gateways = ['/sportsbook', '/user-api', '/wallet-api', '/payment-api', '/site', '/cash-provider'] as const;

/** A group of routes whose paths begin with `base`. Several services may have the same base. */
export interface Service {
  base: (typeof gateways)[number] | `/control/${string}`;
  register(app: FastifyInstance, server: ServerContext): void;
}

/**
 * Lets a service attach its own data to an account, a session or the whole server, without adding fields to the shared
 * types.
 */
export function lazyState<Owner extends object, State>(make: (owner: Owner) => State): (owner: Owner) => State {
  const states = new WeakMap<Owner, { state: State }>();
  return (owner) => {
    const known = states.get(owner) ?? { state: make(owner) };
    states.set(owner, known);
    return known.state;
  };
}
