/**
 * Fields under which the device keeps wishes and vouchers, for the services that write them and for what clears them at
 * a logout. The app's start needs the names alone, and not the services' code.
 */
export const WISHES = 'wishes';
export const VOUCHERS = 'vouchers';
