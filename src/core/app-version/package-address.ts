import { environment } from '../../environments/environment';

/**
 * Whether the phone app may download its new package from this address. Only https addresses on the operator's own host
 * are allowed.
 */
export function isPackageAddress(
  address: string,
  site = environment.gatewaysUrl.cms,
  development = !environment.production,
): boolean {
  if (!URL.canParse(address) || !URL.canParse(site)) return false;
  const { protocol, hostname, host, pathname } = new URL(address);
  const isSafe = protocol === 'https:' || (development && protocol === 'http:' && hostname === 'localhost');
  return isSafe && host === new URL(site).host && pathname.endsWith('.apk');
}
