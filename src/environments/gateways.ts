import type { GatewaysUrl } from './gateways-url';

/** Browser builds talk to whichever server gave them the page, so any number of them run side by side. */
const origin = location.origin;
const { protocol, hostname, port } = location;

export const gatewaysUrl: GatewaysUrl = {
  sportsBookApi: `${origin}/sportsbook/`,
  oldSportsBookApi: `${origin}/sportsbook/`,
  sportsBookWs: `${origin.replace(/^http/, 'ws')}/_v3/ws/update/`,
  userApi: `${origin}/user-api/`,
  walletApi: `${origin}/wallet-api/`,
  paymentApi: `${origin}/payment-api/`,
  cms: `${origin}/site/`,
  cmsApi: `${origin}/site/`,
  // The provider's messages are told from our own by their origin: the stand-in answers as provider one port higher.
  cashvioApi: `${protocol}//${hostname}:${Number(port) + 1}`,
};
