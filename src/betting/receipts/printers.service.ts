import { Service, inject } from '@angular/core';
import { config } from '../../environments/config';
import { MobileGuardService } from '../../core/device/mobile-guard.service';
import { terminalHost } from '../../native/terminal-host';
import { AppType } from '../../records/app.enums';
import { AuthorizationService } from '../../session/authorization.service';
import { EpsonService } from './network-printer.service';
import { pngOf } from './png';

const DEFAULT_WIDTH = 500;

export interface Printer {
  /** Fails with the printer's reason. */
  print(image: HTMLCanvasElement): Promise<void>;
}

/**
 * Whether the printer has refused a receipt as too long. Unlike other refusals, this one can't be solved by new paper
 * or by closing the lid.
 */
export const isTooLong = (refusal: unknown): boolean => /5002|Printout is too big/.test(String(refusal));

/** The printers that a receipt may go to from this device. */
@Service()
export class PrintersService {
  private readonly network = inject(EpsonService);
  private readonly session = inject(AuthorizationService);
  private readonly isPhone = inject(MobileGuardService).isMobile && config.app !== AppType.terminal;

  /** Whether the host of the page prints receipts. Players' phones print nothing, whatever their shell offers. */
  get isHostOpen(): boolean {
    return !!terminalHost.TerminalPrint && (!this.isPhone || this.session.isLoggedInAsMerchant());
  }
  get hasPrinter(): boolean {
    return this.network.isInstalled || this.isHostOpen;
  }

  /** In a shop somebody waits for the receipt: if no printer takes it, it must not get lost. */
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
    const host = mayUseHost ? { print: printThroughHost } : undefined;
    if (host && isHostFirst) return host;
    if (await this.network.connect()) return { print: (image) => this.network.print(image) };
    return host;
  }
}

async function printThroughHost(image: HTMLCanvasElement): Promise<void> {
  const png = await pngOf(image);
  if (!terminalHost.TerminalPrint) throw new Error('There is no printer');
  terminalHost.TerminalPrint(png);
}
