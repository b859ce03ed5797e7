import { environment } from '../../environments/environment';
import { ownOrigin } from './external-communication';

const SCRIPTS = ['javascript:', 'data:', 'blob:', 'vbscript:'];
const PAGES = ['https:', 'http:'];

const protocolOf = (address: unknown): string | undefined =>
  typeof address === 'string' ? URL.parse(address, document.baseURI)?.protocol : undefined;

/**
 * Whether the app may open an address that comes from outside. An address that contains a script would run as part of
 * the app.
 */
export function mayBeOpened(address: unknown): address is string {
  const protocol = protocolOf(address);
  return protocol !== undefined && !SCRIPTS.includes(protocol);
}

/** Whether an address is complete and leads to a web page, as a frame's address must. */
export const isWebPage = (address: unknown): address is string =>
  typeof address === 'string' && URL.canParse(address) && PAGES.includes(new URL(address).protocol);

/**
 * Returns an address on the operator's own hosts, or null for any other. A link's author may have put any address into
 * it: it could run as part of the app, or imitate the operator's page.
 */
export function ownPage(address: string, own = ownOrigin(), site = environment.gatewaysUrl.cms): string | null {
  const page = URL.parse(address, own);
  return isWebPage(page?.href) && [own, URL.parse(site)?.origin].includes(page!.origin) ? page!.href : null;
}
