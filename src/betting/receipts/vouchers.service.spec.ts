import { TestBed } from '@angular/core/testing';
import { PrintersService } from './printers.service';
import { VouchersService } from './vouchers.service';

const voucher = (coupon: number) => ({ url: `https://vouchers.test/${coupon}`, coupon });

/** A tab that has been opened by now. */
function open(): VouchersService {
  TestBed.resetTestingModule();
  TestBed.configureTestingModule({ providers: [{ provide: PrintersService, useValue: { isHostOpen: false } }] });
  return TestBed.inject(VouchersService);
}

it('a voucher stays, whichever tab gets the next one', () => {
  localStorage.clear();
  const first = open();
  const save = () => dispatchEvent(new Event('pagehide'));
  const second = open();
  second.add(voucher(1));
  save();
  first.add(voucher(2));
  save();
  const later = open();
  expect([1, 2].map((coupon) => later.of(coupon)?.coupon)).toEqual([1, 2]);
});
