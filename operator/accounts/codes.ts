/** The code of the second login step, and every SMS code of the demo. */
export const DEMO_CODE = '123456';
export const CODE_ATTEMPTS = 5;

/** Stands in for the operator's mail and SMS gateways. */
export const send = (channel: 'SMS' | 'e-mail', to: string, message: string): void =>
  console.log(`[${channel}] ${to}: ${message}`);
