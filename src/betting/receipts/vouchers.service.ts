import { Service, computed, inject, signal } from '@angular/core';
import { filter } from 'rxjs';
import { LocalStorageNamespace, LocalStorageService } from '../../core/device/local-storage.service';
import { splitList } from '../../core/device/stored-list';
import { ServerClock } from '../../core/requests/server-clock.service';
import { VOUCHERS, isVoucher } from '../pending-operations/stored-fields';
import { PrintersService, RESPONSE_TIMEOUT, isTooLong } from './printers.service';
import { voucherPicture } from './voucher-picture';

const { PAYOUTS } = LocalStorageNamespace;
/**
 * Maximum number of vouchers on a device without a printer, which shows them on the screen. Above this number, the
 * oldest vouchers are dropped.
 */
const MOST_SHOWN = 20;

export interface Voucher {
  /**
   * Address of the voucher's picture. Anybody with this address can take the money. Empty once `forgetSeenVouchers` has
   * deleted it.
   */
  readonly url: string;
  /** Number of the coupon that was paid out. Missing if the voucher pays out a terminal's credit. */
  readonly coupon?: number;
  /** What the voucher is worth, if it pays out a terminal's credit and the amount is known. */
  readonly amount?: number;
  /** When this device received the voucher, in server time. */
  readonly at?: number;
  readonly owner?: string;
  /**
   * Whether the customer has postponed a voucher that couldn't be printed. It no longer blocks the terminal, and is
   * printed on request.
   */
  readonly isPutAside?: boolean;
  /**
   * Whether the printer has begun to print the voucher. If the power is cut then, nobody knows whether the voucher has
   * come out.
   */
  readonly mayBeOut?: boolean;
  /** Whether the owner has seen the voucher on the screen. */
  readonly isSeen?: boolean;
}

/** Stores and prints vouchers. A voucher is worth money, so it is kept until it is printed, even across restarts. */
@Service()
export class VouchersService {
  private readonly clock = inject(ServerClock);
  private readonly store = inject(LocalStorageService);
  private readonly printers = inject(PrintersService);
  private readonly kept = signal<readonly Voucher[]>([]);

  readonly isPrinting = signal(false);
  /**
   * Vouchers whose printing was refused or interrupted. On a terminal, a dialog that can't be closed asks the customer
   * to print them again, or whether they have come out.
   */
  readonly waiting = computed(() => (this.isPrinting() ? [] : this.due()));
  /** Vouchers that are being printed or still have to be printed. */
  readonly due = computed(() =>
    this.kept().filter(({ isPutAside, url }) => url && !isPutAside && this.printers.canPrintThroughHost),
  );
  readonly putAside = computed(() =>
    this.kept().filter(({ isPutAside }) => isPutAside && this.printers.canPrintThroughHost),
  );
  /**
   * The vouchers that couldn't be printed at the last attempt, because their picture didn't load or was too long. Each
   * is identified by its picture's address.
   */
  readonly unprintable = signal<readonly string[]>([]);

  constructor() {
    this.store.initialize(PAYOUTS);
    this.takeStored();
    this.store.replaced.pipe(filter((store) => store === PAYOUTS)).subscribe(() => this.takeStored());
  }

  add(voucher: Voucher): void {
    const most = this.printers.canPrintThroughHost ? Infinity : MOST_SHOWN;
    this.keep((vouchers) => [...vouchers, { ...voucher, at: this.clock.now() }].slice(-most));
  }

  /** Prints all pending vouchers, but none that may have come out already. Stops if the printer refuses one. */
  async print(): Promise<void> {
    if (this.isPrinting() || !this.printers.canPrintThroughHost) return;
    this.isPrinting.set(true);
    this.unprintable.set([]);
    const next = () => this.due().find(({ mayBeOut, url }) => !mayBeOut && !this.unprintable().includes(url));
    try {
      for (let voucher = next(); voucher; voucher = next()) await this.printOne(voucher);
    } catch (error) {
      console.error('The voucher is not printed', error);
    }
    this.isPrinting.set(false);
  }

  /** Called when the customer says that a voucher whose printing was interrupted hasn't come out. */
  printAgain(voucher: Voucher): void {
    this.change(voucher, { mayBeOut: false });
    void this.print();
  }

  setAside(voucher: Voucher, isPutAside = true): void {
    this.change(voucher, { isPutAside });
  }

  remove({ url }: Voucher): void {
    this.keep((vouchers) => vouchers.filter((one) => one.url !== url));
  }

  /**
   * The coupon's latest voucher, for devices without a printer. If the voucher has an `owner`, show it to nobody else.
   */
  of(coupon: number): Voucher | undefined {
    return this.printers.canPrintThroughHost ? undefined : this.kept().findLast((voucher) => voucher.coupon === coupon);
  }

  private async printOne(voucher: Voucher): Promise<void> {
    const picture = await voucherPicture(voucher.url).catch((error: unknown) => console.error(error));
    if (picture && (await this.hasPrinted(voucher, picture))) this.remove(voucher);
    else this.unprintable.update((urls) => [...urls, voucher.url]);
  }

  /**
   * Prints a voucher. Returns false if its picture is too long for the printer. Other errors are thrown, because they
   * would affect the next vouchers, too.
   */
  private async hasPrinted(voucher: Voucher, picture: string): Promise<boolean> {
    this.change(voucher, { mayBeOut: true });
    const begin = performance.now();
    try {
      // There is no time limit here, because the voucher could still be printed after the app has given up.
      await this.printers.printThroughHost(picture);
      return true;
    } catch (error) {
      // A printer that has failed only after a long time may have printed the voucher all the same.
      const isLate = performance.now() - begin > RESPONSE_TIMEOUT;
      this.change(voucher, { mayBeOut: isLate && !isTooLong(error) });
      if (isTooLong(error)) return false;
      throw error;
    }
  }

  markSeen(voucher: Voucher): void {
    if (!voucher.isSeen) this.change(voucher, { isSeen: true });
  }

  private takeStored(): void {
    this.kept.set(this.readStored()[0]);
  }

  private change({ url }: Voucher, change: Partial<Voucher>): void {
    this.keep((vouchers) => vouchers.map((one) => (one.url === url ? { ...one, ...change } : one)));
  }

  private keep(change: (vouchers: readonly Voucher[]) => readonly Voucher[]): void {
    // Another tab may have just stored a voucher. Without this read, it would be overwritten.
    this.store.syncFromOtherTabs(PAYOUTS);
    this.kept.update(change);
    const [, unreadable] = this.readStored();
    this.store.setValue(PAYOUTS, VOUCHERS, [...unreadable, ...this.kept()]);
  }

  private readStored(): [Voucher[], unknown[]] {
    return splitList(this.store.getValue(PAYOUTS, VOUCHERS), isVoucher);
  }
}
