/**
 * Where the device keeps them, for those who write them and for what clears them at a logout. Apart from both: the app's
 * start would carry the writers' code.
 */
export const WISHES = 'wishes';
export const VOUCHERS = 'vouchers';
