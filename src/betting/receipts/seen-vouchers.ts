import { LocalStorageNamespace, type LocalStorageService } from '../../core/device/local-storage.service';
import { config } from '../../environments/config';
import { AppType } from '../../records/app.enums';
import { VOUCHERS } from '../wishes/stored-fields';
import type { Voucher } from './vouchers.service';

const { PAYOUTS } = LocalStorageNamespace;

/** At a player's logout: whoever finds the address of a voucher's picture has the money. One never seen stays for him. */
export function forgetSeenVouchers(store: LocalStorageService): void {
  // A phone is its owner's, and the voucher is nowhere else.
  if (config.app === AppType.mobileAndroidApp) return;
  const record = store.getLocalStorage(PAYOUTS);
  const vouchers = (record[VOUCHERS] ?? []) as Voucher[];
  const left = vouchers.filter(({ owner, isSeen }) => !owner || !isSeen);
  if (left.length < vouchers.length) store.replace(PAYOUTS, { ...record, [VOUCHERS]: left });
}
