import { LocalStorageNamespace, type LocalStorageService } from '../../core/device/local-storage.service';
import { config } from '../../environments/config';
import { AppType } from '../../records/app.enums';
import { VOUCHERS } from '../pending-operations/stored-fields';
import type { Voucher } from './vouchers.service';

const { PAYOUTS } = LocalStorageNamespace;

/**
 * Called at a player's logout. Removes the picture's address from each voucher that its owner has seen: whoever finds
 * the address has the money. The rest of the record stays, to show the owner that he has had the voucher.
 */
export function forgetSeenVouchers(store: LocalStorageService): void {
  // On a phone a voucher keeps its picture's address: the phone is the player's own, and nothing else has that address.
  if (config.app === AppType.mobileAndroidApp) return;
  const record = store.getLocalStorage(PAYOUTS);
  const vouchers = (record[VOUCHERS] ?? []) as Voucher[];
  const isOver = ({ owner, isSeen }: Voucher) => !!owner && !!isSeen;
  const seen = vouchers.filter(isOver).map((voucher) => ({ ...voucher, url: '' }));
  if (!seen.length) return;
  // Seen vouchers come first, because `VouchersService.add` drops the first ones when there are too many. An unseen
  // voucher is money that nobody has had yet.
  store.replace(PAYOUTS, { ...record, [VOUCHERS]: [...seen, ...vouchers.filter((one) => !isOver(one))] });
}
