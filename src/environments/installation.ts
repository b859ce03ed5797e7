import { production } from './production';
import type { RegistrationType } from './registrations.enums';

/**
 * The one place where an installation says where its services are.
 *
 * The page may define `quorvaInstallation` before the app's script (the phone package loads `installation.js` for it).
 * Whatever it leaves out comes from the page's own address, where the operator's gateway or the stand-in server answers.
 */
export interface Installation {
  /** Origin that serves every gateway, without a trailing "/". */
  origin?: string;
  /**
   * Gateways with an address of their own. A real site must name `cashvioApi`: without it nobody can log in through the
   * cash provider.
   */
  gatewaysUrl?: Partial<GatewaysUrl>;
  /**
   * Whether sportsbook, user, wallet and payment service all support the header `Idempotency-Key`: they act only once
   * on each key, repeat their first answer together with its cookies, and accept the header from other origins (CORS).
   *
   * Only then does the app send the header, and repeat commands whose answer was lost: services that don't know the
   * keys would carry them out twice. Without keys, the app checks after a lost answer what the server has done and,
   * where money moves, also after a "no".
   */
  idempotencyKeys?: boolean;
  /** The kind of registration that this installation opens, in place of the edition's own. */
  registrationType?: RegistrationType;
  /** Endpoint of the error reports; without it none are sent. */
  errorReports?: string;
  /**
   * PEM of a key that signs for the device until the device's own key has been mapped. Never put it into a served file
   * or into a package for players: phones generate their own keys.
   */
  deviceSigningKey?: string;
  /** Where players write for help. */
  helpEmail?: string;
  /** The live-chat widget's script and the operator's button on it. */
  liveChat?: { scriptUrl: string; buttonId: string };
  /** The shop's receipt printer on the network, and the maker's script that talks to it. */
  receiptPrinter?: { scriptUrl: string; host: string };
  /** Address of the sponsors' picture on receipts. On another site it needs `Access-Control-Allow-Origin`. */
  sponsorsPicture?: string;
  /** Most money that a terminal takes before it calls for a cashier; counts in test builds only. */
  balanceLimit?: number;
  /** Codes of the other languages of the operator's site. Each language has its own edition, at "/en" and the like. */
  languages?: string[];
  /**
   * Further hosts whose scripts the page may run: the match tracker's. The page may also send requests to these hosts,
   * and load styles and fonts from them. Frames that the scripts make need an entry in `frames`.
   */
  scripts?: string[];
  /**
   * Further hosts whose pages the app may frame: games, lottery, framed payment pages. At terminals these pages may ask
   * for the app's keyboard, unless the entry has a wildcard.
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

/** The development server has no installation record; the stand-in server plays the live chat's host. */
const demo: Installation = production
  ? {}
  : { liveChat: { scriptUrl: `${globalThis.location?.origin}/site/chat.js`, buttonId: 'demo' } };

export const installation: Installation = { ...demo, ...globalThis.quorvaInstallation };

/**
 * The services' base addresses below one origin; `overrides` names those that lie elsewhere. The stand-in server has
 * the same paths in `operator/office.ts`.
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

/** The cash provider's pages must have an origin of their own. With the stand-in server, that is the next port. */
function nextPort(origin: string): string {
  const url = URL.canParse(origin) ? new URL(origin) : null;
  if (!url?.port) return origin;
  url.port = String(Number(url.port) + 1);
  return url.origin;
}
