import { Service, inject } from '@angular/core';
import { ScriptService } from '../../core/page/script.service';
import { installation } from '../../environments/installation';

const PORT = 8008;
const DEVICE_ID = 'local_printer';
const SCRIPT = 'receipt-printer';
/**
 * Milliseconds to wait for a connection to the network printer. After that, the device's own printer is used, if it has
 * one.
 */
const TIMEOUT = 5_000;

/** The connection object from the printer manufacturer's script. */
export interface PrinterConnection {
  DEVICE_TYPE_PRINTER: string;
  connect(host: string, port: number, callback: (result: string) => void): void;
  createDevice(
    id: string,
    type: string,
    options: { crypto: Crypto; buffer: boolean },
    callback: (printer: NetworkPrinter | null) => void,
  ): void;
}

export interface NetworkPrinter {
  ALIGN_CENTER: string;
  CUT_FEED: string;
  addTextAlign(alignment: string): void;
  addImage(image: CanvasRenderingContext2D, x: number, y: number, width: number, height: number): void;
  addText(text: string): void;
  addCut(kind: string): void;
  send(): void;
  /** Missing on printers that don't report whether a receipt was printed. */
  onreceive?: ((answer: { success: boolean; code?: string }) => void) | null;
}

declare global {
  var epson: { ePOSDevice: new () => PrinterConnection } | undefined;
}

/** Messages for the network printer's error codes. The terminals' host uses the same messages. */
const REASONS: Partial<Record<string, string>> = {
  EPTR_REC_EMPTY: 'Brak papieru',
  EPTR_COVER_OPEN: 'Otwarta pokrywa drukarki',
  RequestEntityTooLarge: 'Printout is too big',
};

/** The shop's network printer. Not every installation has one. */
@Service()
export class EpsonService {
  private readonly scripts = inject(ScriptService);
  /**
   * This object is reused for all connections, because each `connect` closes the previous one. With a new object each
   * time, the old objects would keep reconnecting.
   */
  private device?: PrinterConnection;
  private printer?: NetworkPrinter;

  get isInstalled(): boolean {
    return !!installation.receiptPrinter;
  }

  /**
   * Call this before each receipt: an idle connection may accept receipts without printing them. Returns false if the
   * printer can't be reached.
   */
  async connect(): Promise<boolean> {
    this.printer = undefined;
    if (this.isInstalled) {
      const tooLate = new Promise<never>((_, reject) => setTimeout(() => reject(new Error('no answer')), TIMEOUT));
      await Promise.race([this.open(), tooLate]).then(
        (printer) => (this.printer = printer),
        (error: unknown) => console.error('The network printer is out of reach', error),
      );
    }
    return !!this.printer;
  }

  /**
   * Resolves when the printer has confirmed the print, or at once if this printer never confirms. Rejects with the
   * printer's reason.
   */
  async print(image: HTMLCanvasElement): Promise<void> {
    const printer = this.printer!;
    const tellsOutcome = 'onreceive' in printer;
    const outcome = new Promise<void>((resolve, reject) => {
      printer.onreceive = ({ success, code = '' }) => {
        if (success) resolve();
        // After a timeout the receipt may still be printed, so a timeout doesn't count as a refusal.
        else if (code !== 'EX_TIMEOUT') reject(new Error(REASONS[code] ?? code));
      };
    });
    printer.addTextAlign(printer.ALIGN_CENTER);
    printer.addImage(image.getContext('2d')!, 0, 0, image.width, image.height);
    printer.addText('\n');
    printer.addCut(printer.CUT_FEED);
    printer.send();
    if (tellsOutcome) await outcome;
  }

  private async open(): Promise<NetworkPrinter> {
    const { scriptUrl, host } = installation.receiptPrinter!;
    if (!globalThis.epson?.ePOSDevice) {
      this.scripts.addScript(SCRIPT, scriptUrl);
      await this.scripts.load(SCRIPT);
    }
    if (!globalThis.epson?.ePOSDevice) throw new Error('its script is missing');
    const device = (this.device ??= new globalThis.epson.ePOSDevice());
    const result = await new Promise<string>((resolve) => device.connect(host, PORT, resolve));
    if (result !== 'OK') throw new Error(result);
    const printer = await new Promise<NetworkPrinter | null>((resolve) =>
      device.createDevice(DEVICE_ID, device.DEVICE_TYPE_PRINTER, { crypto, buffer: false }, resolve),
    );
    if (!printer) throw new Error('it has no printer');
    return printer;
  }
}
