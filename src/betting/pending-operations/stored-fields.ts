import { hasFields } from '../../core/device/stored-list';

/**
 * Names of stored fields, and the shapes of their entries. They are in a separate file, so that the start page doesn't
 * have to load the services that write these fields.
 */
export const PLACEMENTS = 'wishes';
export const VOUCHERS = 'vouchers';

export const isPlacement = hasFields('key', 'selections', 'trace');
export const isVoucher = hasFields('url');
