/**
 * Where the device keeps them, for those who write them and for what clears them at a logout. The app's start needs the
 * names alone, and not the writers' code.
 */
export const WISHES = 'wishes';
export const VOUCHERS = 'vouchers';
