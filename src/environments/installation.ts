import { production } from './production';
import type { RegistrationType } from './registrations.enums';

/**
 * The installation record: one operator's settings, such as the addresses of the services.
 *
 * The script `installation.js` defines it as the global `quorvaInstallation` before the app starts. The operator's web
 * server provides this script; the phone package contains its own.
 */
export interface Installation {
  /** Origin of all services, without "/" at the end. If it is missing, the page's own origin is used. */
  origin?: string;
  /**
   * Addresses of services that have a different origin. A real site must set `cashvioApi`. Without it, nobody can log
   * in through the cash provider.
   */
  gatewaysUrl?: Partial<GatewaysUrl>;
  /**
   * Whether the sportsbook, user, wallet and payment services all support the header `Idempotency-Key`. If true, the
   * app repeats a command after a lost response, and a service without this support would carry out the command twice.
   *
   * The services must process only the first request with a key, and answer further ones with the same response,
   * including its cookies. They must also accept the header from other origins (CORS).
   */
  idempotencyKeys?: boolean;
  /** The kind of registration form, if it differs from the edition's own. */
  registrationType?: RegistrationType;
  /** Address that receives error reports. Without it, no reports are sent. */
  errorReports?: string;
  /**
   * Private key in PEM format that signs for a device until the device's own key has been mapped. Never put it into a
   * public file or the phone package.
   */
  deviceSigningKey?: string;
  /** E-mail address where players can ask for help. */
  helpEmail?: string;
  /** The script of the live-chat widget, and the id of the operator's button in it. */
  liveChat?: { scriptUrl: string; buttonId: string };
  /** The receipt printer's address on the shop's network, and the script that its maker provides for printing. */
  receiptPrinter?: { scriptUrl: string; host: string };
  /**
   * Address of the sponsors' picture on receipts. If another site serves it, that site must send
   * `Access-Control-Allow-Origin`.
   */
  sponsorsPicture?: string;
  /** The credit at which a terminal stops accepting banknotes. Only test builds have such a limit. */
  balanceLimit?: number;
  /** Codes of the other languages in which the operator has a site, such as "uk" for the site at "/uk". */
  languages?: string[];
  /**
   * Other hosts from which the page may load scripts, styles and fonts, and to which it may send requests. If a script
   * creates iframes, add their host to `frames`.
   */
  scripts?: string[];
  /**
   * Other hosts whose pages may appear in an iframe, such as games and payment pages. On terminals, these pages may use
   * the app's on-screen keyboard, unless the entry has a wildcard.
   */
  frames?: string[];
}

export interface GatewaysUrl {
  sportsBookApi: string;
  sportsBookWs: string;
  cashvioApi: string;
  userApi: string;
  walletApi: string;
  paymentApi: string;
  cms: string;
  cmsApi: string;
  oldSportsBookApi: string;
}

declare global {
  var quorvaInstallation: Installation | undefined;
}

/**
 * Settings for development, where there is no installation record. The script of the live chat comes from the stand-in
 * server.
 */
const demo: Installation = production
  ? {}
  : { liveChat: { scriptUrl: `${globalThis.location?.origin}/site/chat.js`, buttonId: 'demo' } };

export const installation: Installation = { ...demo, ...globalThis.quorvaInstallation };

/**
 * Returns the base addresses of all services. The paths must match those in the stand-in server's
 * `operator/server-context.ts`.
 */
export function gatewaysAt(origin: string, overrides: Partial<GatewaysUrl> = {}): GatewaysUrl {
  const sportsBookApi = `${origin}/sportsbook/`;
  const cms = `${origin}/site/`;
  return {
    sportsBookApi,
    sportsBookWs: `${origin.replace(/^http/, 'ws')}/_v3/ws/update/`,
    cashvioApi: nextPort(origin),
    userApi: `${origin}/user-api/`,
    walletApi: `${origin}/wallet-api/`,
    paymentApi: `${origin}/payment-api/`,
    cms,
    cmsApi: overrides.cms ?? cms,
    oldSportsBookApi: overrides.sportsBookApi ?? sportsBookApi,
    ...overrides,
  };
}

/** The cash provider's pages must not share the app's origin. The stand-in server serves them on the next port. */
function nextPort(origin: string): string {
  const url = URL.canParse(origin) ? new URL(origin) : null;
  if (!url?.port) return origin;
  url.port = String(Number(url.port) + 1);
  return url.origin;
}
