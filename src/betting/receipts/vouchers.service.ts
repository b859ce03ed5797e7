import { Service, computed, inject, signal } from '@angular/core';
import { filter } from 'rxjs';
import { LocalStorageNamespace, LocalStorageService } from '../../core/device/local-storage.service';
import { ServerClock } from '../../core/requests/server-clock.service';
import { terminalHost } from '../../native/terminal-host';
import { VOUCHERS } from '../pending-operations/stored-fields';
import { PrintersService, isTooLong } from './printers.service';
import { voucherPicture } from './voucher-picture';

const { PAYOUTS } = LocalStorageNamespace;
/** How many vouchers a device without a printer keeps, to show them. When there are more, the oldest ones go. */
const MOST_SHOWN = 20;

export interface Voucher {
  /**
   * Address of the voucher's picture: whoever has it has the money. Empty once its owner has seen it and logged out.
   */
  readonly url: string;
  /** Number of the coupon that the voucher pays out; none for a terminal's own credit. */
  readonly coupon?: number;
  /** How much of a terminal's credit the voucher pays out, where that was known. */
  readonly amount?: number;
  /** When the voucher came, by the server's clock. */
  readonly at?: number;
  readonly owner?: string;
  /**
   * The voucher couldn't be printed and was put aside. It holds nobody up, and is printed only when somebody asks for
   * it.
   */
  readonly isPutAside?: boolean;
  /** The voucher has been on its owner's screen. */
  readonly isSeen?: boolean;
}

/** Vouchers are money: each is stored until it is printed, even over a restart, and no longer than that. */
@Service()
export class VouchersService {
  private readonly clock = inject(ServerClock);
  private readonly store = inject(LocalStorageService);
  private readonly printers = inject(PrintersService);
  private readonly kept = signal<readonly Voucher[]>([]);

  readonly isPrinting = signal(false);
  /**
   * Vouchers that the printer has refused or that a page load has interrupted. They wait until somebody is there to
   * take them.
   */
  readonly waiting = computed(() => (this.isPrinting() ? [] : this.due()));
  /** Vouchers that are being printed or wait for it. */
  readonly due = computed(() =>
    this.kept().filter(({ isPutAside, url }) => url && !isPutAside && this.printers.isHostOpen),
  );
  readonly putAside = computed(() => this.kept().filter(({ isPutAside }) => isPutAside && this.printers.isHostOpen));
  /**
   * Addresses of vouchers that failed at the last try because their picture didn't load or was too long. New paper
   * doesn't help there.
   */
  readonly unprintable = signal<readonly string[]>([]);

  constructor() {
    this.store.initialize(PAYOUTS);
    this.takeStored();
    this.store.replaced.pipe(filter((store) => store === PAYOUTS)).subscribe(() => this.takeStored());
  }

  /** Keeps a voucher, to be printed next. Where there is no printer, its owner finds it on the coupon's page. */
  add(voucher: Voucher): void {
    const most = this.printers.isHostOpen ? Infinity : MOST_SHOWN;
    this.keep((vouchers) => [...vouchers, { ...voucher, at: this.clock.now() }].slice(-most));
  }

  /** Prints all vouchers that wait, until the printer refuses one. */
  async print(): Promise<void> {
    if (this.isPrinting() || !this.printers.isHostOpen) return;
    this.isPrinting.set(true);
    this.unprintable.set([]);
    const next = () => this.due().find(({ url }) => !this.unprintable().includes(url));
    try {
      for (let voucher = next(); voucher; voucher = next()) await this.printOne(voucher);
    } catch (error) {
      console.error('The voucher is not printed', error);
    }
    this.isPrinting.set(false);
  }

  setAside(voucher: Voucher, isPutAside = true): void {
    this.keep((vouchers) => vouchers.map((one) => (one.url === voucher.url ? { ...one, isPutAside } : one)));
  }

  remove({ url }: Voucher): void {
    this.keep((vouchers) => vouchers.filter((one) => one.url !== url));
  }

  /**
   * The coupon's latest voucher, to be shown where nothing prints. It is for the coupon's owner or, if the coupon has no
   * owner, for whoever has the ticket.
   */
  of(coupon: number): Voucher | undefined {
    return this.printers.isHostOpen ? undefined : this.kept().findLast((voucher) => voucher.coupon === coupon);
  }

  private async printOne(voucher: Voucher): Promise<void> {
    const picture = await voucherPicture(voucher.url).catch((error: unknown) => console.error(error));
    if (picture && hasPrinted(picture)) this.remove(voucher);
    else this.unprintable.update((urls) => [...urls, voucher.url]);
  }

  markSeen({ url, isSeen }: Voucher): void {
    if (!isSeen) this.keep((vouchers) => vouchers.map((one) => (one.url === url ? { ...one, isSeen: true } : one)));
  }

  private takeStored(): void {
    this.kept.set(this.store.getValue<Voucher[]>(PAYOUTS, VOUCHERS) ?? []);
  }

  private keep(change: (vouchers: readonly Voucher[]) => readonly Voucher[]): void {
    // Reads what other tabs have stored: otherwise a voucher that one of them has just received would be overwritten.
    this.store.syncFromOtherTabs(PAYOUTS);
    this.kept.update(change);
    this.store.setValue(PAYOUTS, VOUCHERS, this.kept());
  }
}

/**
 * False for a picture that is too long. Any other refusal is thrown, as the printer would refuse the next voucher, too.
 */
function hasPrinted(picture: string): boolean {
  try {
    // No time limit here: even after the app has given up, the voucher might still come out.
    terminalHost.TerminalPrint!(picture);
    return true;
  } catch (error) {
    if (isTooLong(error)) return false;
    throw error;
  }
}
