export const DEMO_CODE = '123456';
export const CODE_ATTEMPTS = 5;

/** Prints the message instead of sending it: the demo has no mail or SMS gateway. */
export const send = (channel: 'SMS' | 'e-mail', to: string, message: string): void =>
  console.log(`[${channel}] ${to}: ${message}`);
