import { LocalStorageNamespace, type LocalStorageService } from '../../core/device/local-storage.service';
import { splitList } from '../../core/device/stored-list';
import { config } from '../../environments/config';
import { AppType } from '../../records/app.enums';
import { VOUCHERS, isVoucher } from '../pending-operations/stored-fields';
import type { Voucher } from './vouchers.service';

const { PAYOUTS } = LocalStorageNamespace;

/**
 * Called when a player logs out. Deletes the address of a voucher's picture if the owner has already seen the picture,
 * because anybody with this address could take the money.
 */
export function forgetSeenVouchers(store: LocalStorageService): void {
  // The phone app deletes nothing here. The voucher is worth money, and the player's phone has the only copy.
  if (config.app === AppType.mobileAndroidApp) return;
  const record = store.getLocalStorage(PAYOUTS);
  const [vouchers, unreadable] = splitList<Voucher>(record[VOUCHERS], isVoucher);
  const isOver = ({ owner, isSeen }: Voucher) => !!owner && !!isSeen;
  // Don't delete the whole voucher here. The coupon's page uses the voucher's other fields to tell the owner that he
  // has already seen the voucher.
  const seen = vouchers.filter(isOver).map((voucher) => ({ ...voucher, url: '' }));
  if (!seen.length) return;
  // If a voucher is deleted before its owner has seen it, he loses money. Unseen vouchers are put at the end of the
  // list, because `VouchersService.add` deletes the first vouchers when the list is full.
  store.replace(PAYOUTS, {
    ...record,
    [VOUCHERS]: [...unreadable, ...seen, ...vouchers.filter((one) => !isOver(one))],
  });
}
