import { environment } from '../../environments/environment';
import { ownOrigin } from './external-communication';

const SCRIPTS = ['javascript:', 'data:', 'blob:', 'vbscript:'];
const PAGES = ['https:', 'http:'];

const protocolOf = (address: unknown): string | undefined =>
  typeof address === 'string' ? URL.parse(address, document.baseURI)?.protocol : undefined;

/**
 * Whether the app may open this address, which comes from outside. A `javascript:` address, for example, would run as
 * part of the app.
 */
export function mayBeOpened(address: unknown): address is string {
  const protocol = protocolOf(address);
  return protocol !== undefined && !SCRIPTS.includes(protocol);
}

/** Whether this is a complete http or https address. */
export const isWebPage = (address: unknown): address is string =>
  typeof address === 'string' && URL.canParse(address) && PAGES.includes(new URL(address).protocol);

/**
 * Returns the address if it belongs to the operator, otherwise null. The address may come from a link that anybody can
 * write. It could be a script, or a foreign page that looks like the operator's.
 */
export function ownPage(address: string, own = ownOrigin(), site = environment.gatewaysUrl.cms): string | null {
  const page = URL.parse(address, own);
  return isWebPage(page?.href) && [own, URL.parse(site)?.origin].includes(page!.origin) ? page!.href : null;
}
