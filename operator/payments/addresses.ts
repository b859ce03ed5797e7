import type { FastifyRequest } from 'fastify';

/**
 * Addresses of the operator's site and of the cash provider's pages. The cash provider needs an origin of its own, so
 * it uses the next port.
 */
export function addressesOf(request: FastifyRequest): { site: string; provider: string } {
  const own = new URL(`${request.protocol}://${request.host}/`);
  const provider = new URL('/cash-provider/', own);
  provider.port = String(Number(own.port || (request.protocol === 'https' ? 443 : 80)) + 1);
  return { site: `${own.href}site/`, provider: provider.href };
}

/** The address to which a bank sends the player back. The payment's result is appended to it. */
export function returnAddress(request: FastifyRequest): string {
  const { origin, device } = request.headers;
  // The packaged phone app has no web address. So the bank links to the site, and that link opens the app.
  const start = origin && origin !== 'null' ? origin : `${request.protocol}://${request.host}`;
  return `${start}${device === 'mobile-app' && origin !== 'null' ? '/#' : ''}/pl/platnosci#action:payment.message:`;
}
