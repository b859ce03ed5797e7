/** Base addresses of the operator's services. All end in "/", except the websocket and the cash provider's origin. */
export interface GatewaysUrl {
  sportsBookApi: string;
  /** The sportsbook's older interface; the same address as `sportsBookApi`. */
  oldSportsBookApi: string;
  /** Its path ends in "/_v3/ws/update/". */
  sportsBookWs: string;
  userApi: string;
  walletApi: string;
  paymentApi: string;
  cms: string;
  /** The same address as `cms`. */
  cmsApi: string;
  /** An origin without trailing "/": compared with the origin of the provider's window messages. */
  cashvioApi: string;
}
