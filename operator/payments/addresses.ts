import type { FastifyRequest } from 'fastify';

/** Where a browser finds the operator's site, and the cash provider on an origin of its own: the next port. */
export function addressesOf(request: FastifyRequest): { site: string; provider: string } {
  const own = new URL(`${request.protocol}://${request.host}/`);
  const provider = new URL('/cash-provider/', own);
  provider.port = String(Number(own.port || 80) + 1);
  return { site: `${own.href}site/`, provider: provider.href };
}

/** The address at which a bank sends the player back to the app; the payment's result is added at its end. */
export function returnAddress(request: FastifyRequest): string {
  const { origin, device } = request.headers;
  // A packaged app has no web address to come back to: a link to the site opens it.
  const start = origin && origin !== 'null' ? origin : `${request.protocol}://${request.host}`;
  return `${start}${device === 'mobile-app' && origin !== 'null' ? '/#' : ''}/pl/platnosci#action:payment.message:`;
}
