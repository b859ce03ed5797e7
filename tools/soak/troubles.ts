import type { Fault } from '../../operator/control/faults.ts';

/**
 * Faults in the server's response to a bet, a payment or another change. Each fault is temporary, so the app must show
 * the true result in the end.
 */
export const answers: Record<string, Omit<Fault, 'path'> | undefined> = {
  sound: undefined,
  'late by 1.2 s': { delay: 1_200, processed: true },
  'closed without a byte after the booking': { drop: true, processed: true },
  'closed without a byte before it': { drop: true },
  'broken off after the booking': { cut: true, processed: true },
  'lost twice': { cut: true, processed: true, times: 2 },
  'never after the booking': { hang: true, processed: true },
  '500 with a body after the booking': { status: 500, body: { code: 1, title: 'Błąd' }, processed: true },
  '502 before it': { status: 502, body: '<html>' },
  '204 after the booking': { status: 204, processed: true },
  'null after the booking': { status: 200, body: null, processed: true },
  'a record without bets after the booking': { status: 200, body: { id: 1 }, processed: true },
};

/**
 * Faults in requests other than the bet itself, such as the one for the balance. They occur while a bet is being
 * placed.
 */
export const besides: readonly Fault[] = [
  { path: 'betslip/validate', status: 503 },
  { path: 'betslip/validate', delay: 1_500 },
  { path: 'get-balance', cut: true },
  { path: 'get-balance', status: 200, body: {} },
  { path: 'check-session', status: 502, body: '' },
  { path: 'user/info/', cut: true },
];
