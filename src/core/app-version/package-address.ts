import { environment } from '../../environments/environment';

/**
 * Packages of the phone app are downloaded only from the operator's own host, and never over an unencrypted connection.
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
