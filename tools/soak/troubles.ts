import type { Fault } from '../../operator/control/faults.ts';

/**
 * What happens to the answer when somebody bets, pays or changes something. Each of these faults ends by itself, so the
 * app must show the true result in the end.
 */
export const answers: Record<string, Omit<Fault, 'path'> | undefined> = {
  sound: undefined,
  'late by 1.2 s': { delay: 1_200, acted: true },
  'closed without a byte after the booking': { drop: true, acted: true },
  'closed without a byte before it': { drop: true },
  'broken off after the booking': { cut: true, acted: true },
  'lost twice': { cut: true, acted: true, times: 2 },
  'never after the booking': { hang: true, acted: true },
  '500 with a body after the booking': { status: 500, body: { code: 1, title: 'Błąd' }, acted: true },
  '502 before it': { status: 502, body: '<html>' },
  '204 after the booking': { status: 204, acted: true },
  'null after the booking': { status: 200, body: null, acted: true },
  'a record without bets after the booking': { status: 200, body: { id: 1 }, acted: true },
};

/** Trouble with other requests of the app while a bet is being placed. */
export const besides: readonly Fault[] = [
  { path: 'betslip/validate', status: 503 },
  { path: 'betslip/validate', delay: 1_500 },
  { path: 'get-balance', cut: true },
  { path: 'get-balance', status: 200, body: {} },
  { path: 'check-session', status: 502, body: '' },
  { path: 'user/info/', cut: true },
];
