/**
 * Fields under which the device keeps bets on their way and vouchers, for the services that write them and for what
 * clears them at a logout. The app's start needs the names alone, and not the services' code.
 */
export const PLACEMENTS = 'wishes';
export const VOUCHERS = 'vouchers';
