import type { GatewaysUrl } from './gateways-url';

/**
 * Where the phone package finds the operator's services: the one place to fill in before
 * a package is built for an installation. The addresses below reach a stand-in server on
 * the same device (`adb reverse tcp:4300 tcp:4300` for a phone on a cable).
 */
const host = 'localhost:4300';

export const gatewaysUrl: GatewaysUrl = {
  sportsBookApi: `http://${host}/sportsbook/`,
  oldSportsBookApi: `http://${host}/sportsbook/`,
  sportsBookWs: `ws://${host}/_v3/ws/update/`,
  userApi: `http://${host}/user-api/`,
  walletApi: `http://${host}/wallet-api/`,
  paymentApi: `http://${host}/payment-api/`,
  cms: `http://${host}/site/`,
  cmsApi: `http://${host}/site/`,
  cashvioApi: 'http://localhost:4301',
};
