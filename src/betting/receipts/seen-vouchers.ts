import { LocalStorageNamespace, type LocalStorageService } from '../../core/device/local-storage.service';
import { config } from '../../environments/config';
import { AppType } from '../../records/app.enums';
import { VOUCHERS } from '../wishes/stored-fields';
import type { Voucher } from './vouchers.service';

const { PAYOUTS } = LocalStorageNamespace;

/**
 * Called at a player's logout, as whoever finds the address of a voucher's picture has the money. What is left of the
 * voucher tells its owner that he has had it. One that he has never seen stays whole.
 */
export function forgetSeenVouchers(store: LocalStorageService): void {
  // A phone belongs to the voucher's owner, and the voucher is nowhere else.
  if (config.app === AppType.mobileAndroidApp) return;
  const record = store.getLocalStorage(PAYOUTS);
  const vouchers = (record[VOUCHERS] ?? []) as Voucher[];
  const isOver = ({ owner, isSeen }: Voucher) => !!owner && !!isSeen;
  if (!vouchers.some(isOver)) return;
  const left = vouchers.map((voucher) => (isOver(voucher) ? { ...voucher, url: '' } : voucher));
  store.replace(PAYOUTS, { ...record, [VOUCHERS]: left });
}
