/**
 * Names of the stored fields for bets under way and for vouchers. They are in a file of their own, as the code that
 * clears these fields at a logout loads with the app's start, without the services that write them.
 */
export const PLACEMENTS = 'wishes';
export const VOUCHERS = 'vouchers';
