import { Service, computed, inject, signal } from '@angular/core';
import { LocalStorageNamespace, LocalStorageService } from '../../core/device/local-storage.service';
import { terminalHost } from '../../native/terminal-host';
import { printVoucherImage } from './print-voucher-image';
import { PrintersService } from './printers.service';

const { PAYOUTS } = LocalStorageNamespace;
/** Where nothing prints, they stay to be shown; some day the oldest ones go. */
const MOST_SHOWN = 20;

export interface Voucher {
  /** Address of its picture: whoever has it has the money. */
  readonly url: string;
  /** Number of the coupon that it pays out; none for a terminal's own credit. */
  readonly coupon?: number;
  readonly owner?: string;
}

/** Vouchers are money: each is kept, beyond a restart too, until it is on paper, and then no longer. */
@Service()
export class VouchersService {
  private readonly store = inject(LocalStorageService);
  private readonly printers = inject(PrintersService);
  private readonly kept = signal<readonly Voucher[]>([]);

  readonly isPrinting = signal(false);
  /** The printer has failed, or the page has been loaded anew: somebody has to be there who takes the paper. */
  readonly waiting = computed(() => (this.printers.isHostOpen && !this.isPrinting() ? this.kept() : []));

  constructor() {
    this.store.initialize(PAYOUTS);
    this.kept.set(this.store.getValue<Voucher[]>(PAYOUTS, 'vouchers') ?? []);
  }

  /** To be printed next. Where there is no printer, its owner finds it on the coupon's page. */
  add(voucher: Voucher): void {
    const vouchers = [...this.kept(), voucher];
    this.keep(this.printers.isHostOpen ? vouchers : vouchers.slice(-MOST_SHOWN));
  }

  /** All that wait, until one fails. */
  async print(): Promise<void> {
    if (this.isPrinting() || !this.printers.isHostOpen) return;
    this.isPrinting.set(true);
    try {
      for (let [voucher] = this.kept(); voucher; [voucher] = this.kept()) {
        await printVoucherImage(terminalHost, voucher.url);
        const printed = voucher;
        this.keep(this.kept().filter((one) => one !== printed));
      }
    } catch (error) {
      console.error('The voucher is not printed', error);
    }
    this.isPrinting.set(false);
  }

  /** To be shown where nothing prints. */
  of(coupon: number, player?: string): Voucher | undefined {
    return this.printers.isHostOpen
      ? undefined
      : this.kept().find((voucher) => voucher.coupon === coupon && voucher.owner === player);
  }

  private keep(vouchers: readonly Voucher[]): void {
    this.kept.set(vouchers);
    this.store.setValue(PAYOUTS, 'vouchers', vouchers);
  }
}
