/**
 * Names of stored fields. They are in a separate file, so that the start page doesn't have to load the services that
 * write these fields.
 */
export const PLACEMENTS = 'wishes';
export const VOUCHERS = 'vouchers';
