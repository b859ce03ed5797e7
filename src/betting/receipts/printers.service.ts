import { Service, inject } from '@angular/core';
import { config } from '../../environments/config';
import { LocalStorageService } from '../../core/device/local-storage.service';
import { MobileGuardService } from '../../core/device/mobile-guard.service';
import { terminalHost } from '../../native/terminal-host';
import { AppType } from '../../records/app.enums';
import { AuthorizationService } from '../../session/authorization.service';
import { EpsonService } from './network-printer.service';
import { pngOf } from './png';

const DEFAULT_WIDTH = 500;
/** Milliseconds after which nobody knows whether a printer that hasn't answered has printed the receipt. */
export const RESPONSE_TIMEOUT = 30_000;

export interface Printer {
  /** Rejects with the printer's reason if the receipt can't be printed. */
  print(image: HTMLCanvasElement): Promise<void>;
}

/** Whether the printer refused the receipt because of its length. In this case new paper doesn't help. */
export const isTooLong = (refusal: unknown): boolean => /5002|Printout is too big/.test(String(refusal));

/** The printers that this device can use: the shop's network printer, and the host's own printer. */
@Service()
export class PrintersService {
  private readonly network = inject(EpsonService);
  private readonly session = inject(AuthorizationService);
  private readonly store = inject(LocalStorageService);
  private readonly isPhone = inject(MobileGuardService).isMobile && config.app !== AppType.terminal;

  /** Whether the device's native program can print receipts. On phones, only cashiers may print. */
  get canPrintThroughHost(): boolean {
    return !!terminalHost.TerminalPrint && (!this.isPhone || this.session.isLoggedInAsMerchant());
  }
  get hasPrinter(): boolean {
    return this.network.isInstalled || this.canPrintThroughHost;
  }

  /**
   * Whether this device is in a shop. There, a customer is waiting for the receipt, so a failed receipt must not be
   * dropped.
   */
  get isInShop(): boolean {
    return config.app === AppType.terminal || this.session.isLoggedInAsMerchant();
  }

  /** Width of the paper in pixels. */
  get couponWidth(): number {
    try {
      return terminalHost.TerminalPrinterWidth!();
    } catch (error) {
      console.warn('Printer error: ', error);
      return DEFAULT_WIDTH;
    }
  }

  async select(mayUseHost: boolean, isHostFirst: boolean): Promise<Printer | undefined> {
    const host = mayUseHost
      ? { print: async (image: HTMLCanvasElement) => this.printThroughHost(await pngOf(image)) }
      : undefined;
    if (host && isHostFirst) return host;
    if (await this.network.connect()) return { print: (image) => this.network.print(image) };
    return host;
  }

  /** Prints a PNG data URL on the host's own printer. Rejects with the host's reason if it can't be printed. */
  async printThroughHost(picture: string): Promise<void> {
    if (!terminalHost.TerminalPrint) throw new Error('There is no printer');
    await this.store.untilOnDisk();
    await terminalHost.TerminalPrint(picture);
  }
}
