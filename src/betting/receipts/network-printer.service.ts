import { Service, inject } from '@angular/core';
import { ScriptService } from '../../core/page/script.service';
import { installation } from '../../environments/installation';

const PORT = 8008;
const DEVICE_ID = 'local_printer';
const SCRIPT = 'receipt-printer';
/** Milliseconds to reach the network printer. After that the device's own printer takes its place, if there is one. */
const TIMEOUT = 5_000;

/** The connection to the network printer, as the script of the printer's manufacturer provides it. */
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
  /** Only on printers that report what became of a receipt. */
  onreceive?: ((answer: { success: boolean; code?: string }) => void) | null;
}

declare global {
  var epson: { ePOSDevice: new () => PrinterConnection } | undefined;
}

/** Why the network printer refuses, in the same words that the terminals' host uses. */
const REASONS: Partial<Record<string, string>> = {
  EPTR_REC_EMPTY: 'Brak papieru',
  EPTR_COVER_OPEN: 'Otwarta pokrywa drukarki',
  RequestEntityTooLarge: 'Printout is too big',
};

/** The shop's receipt printer on the network, where the installation record names one. */
@Service()
export class EpsonService {
  private readonly scripts = inject(ScriptService);
  /**
   * One object for all connections of this run: each `connect` on it ends the previous connection. If there were a
   * second object, the first one would keep reconnecting.
   */
  private device?: PrinterConnection;
  private printer?: NetworkPrinter;

  get isInstalled(): boolean {
    return !!installation.receiptPrinter;
  }

  /**
   * Opens a new connection for each receipt: after a pause an old one may accept everything and print nothing. False
   * when the printer can't be reached.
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
   * Resolves when the image is printed or, if the printer doesn't report that, when it is sent. Fails with the
   * printer's reason.
   */
  async print(image: HTMLCanvasElement): Promise<void> {
    const printer = this.printer!;
    const tellsOutcome = 'onreceive' in printer;
    const outcome = new Promise<void>((resolve, reject) => {
      printer.onreceive = ({ success, code = '' }) => {
        if (success) resolve();
        // After the printer's own time limit the receipt may still come out. That is no refusal, and somebody has to
        // look.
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
