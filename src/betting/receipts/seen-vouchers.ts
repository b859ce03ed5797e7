import { LocalStorageNamespace, type LocalStorageService } from '../../core/device/local-storage.service';
import { config } from '../../environments/config';
import { AppType } from '../../records/app.enums';
import { VOUCHERS } from '../pending-operations/stored-fields';
import type { Voucher } from './vouchers.service';

const { PAYOUTS } = LocalStorageNamespace;

/**
 * At a player's logout, deletes the address of each voucher that its owner has seen, because anybody who has the
 * address could take the money. The rest of the record shows the owner that he has received the voucher.
 */
export function forgetSeenVouchers(store: LocalStorageService): void {
  // The player's own phone keeps the address of the voucher's picture, because the voucher isn't stored anywhere else.
  if (config.app === AppType.mobileAndroidApp) return;
  const record = store.getLocalStorage(PAYOUTS);
  const vouchers = (record[VOUCHERS] ?? []) as Voucher[];
  const isOver = ({ owner, isSeen }: Voucher) => !!owner && !!isSeen;
  const seen = vouchers.filter(isOver).map((voucher) => ({ ...voucher, url: '' }));
  if (!seen.length) return;
  // If there are too many vouchers, `VouchersService.add` drops those at the start of the list. So the vouchers whose
  // address was deleted go there.
  store.replace(PAYOUTS, { ...record, [VOUCHERS]: [...seen, ...vouchers.filter((one) => !isOver(one))] });
}
