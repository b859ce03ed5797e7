import { Service, computed, inject, signal } from '@angular/core';
import { filter } from 'rxjs';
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
    this.takeStored();
    this.store.replaced.pipe(filter((store) => store === PAYOUTS)).subscribe(() => this.takeStored());
  }

  /** To be printed next. Where there is no printer, its owner finds it on the coupon's page. */
  add(voucher: Voucher): void {
    const most = this.printers.isHostOpen ? Infinity : MOST_SHOWN;
    this.keep((vouchers) => [...vouchers, voucher].slice(-most));
  }

  /** All that wait, until one fails. */
  async print(): Promise<void> {
    if (this.isPrinting() || !this.printers.isHostOpen) return;
    this.isPrinting.set(true);
    try {
      for (let [voucher] = this.kept(); voucher; [voucher] = this.kept()) {
        const { url } = voucher;
        await printVoucherImage(terminalHost, url);
        this.keep((vouchers) => vouchers.filter((one) => one.url !== url));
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

  private takeStored(): void {
    this.kept.set(this.store.getValue<Voucher[]>(PAYOUTS, 'vouchers') ?? []);
  }

  private keep(change: (vouchers: readonly Voucher[]) => readonly Voucher[]): void {
    // Else one that another tab has just got would be lost.
    this.store.takeOver(PAYOUTS);
    this.kept.update(change);
    this.store.setValue(PAYOUTS, 'vouchers', this.kept());
  }
}
