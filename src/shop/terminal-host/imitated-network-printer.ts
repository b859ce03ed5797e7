import type { NetworkPrinter, PrinterConnection } from '../../betting/receipts/network-printer.service';

interface NetworkPrinterRules {
  /** Prints the image of a receipt. Throws the same messages as a terminal's host. */
  print(image: string): void;
  /** Milliseconds until the printer reports the result. Undefined if it never responds. */
  pause(): number | undefined;
}

const CODES: Partial<Record<string, string>> = {
  'Brak papieru': 'EPTR_REC_EMPTY',
  'Printout is too big': 'RequestEntityTooLarge',
};

/** Imitates the script of the network printer's manufacturer. */
export const imitatedNetworkPrinter = ({ print, pause }: NetworkPrinterRules): new () => PrinterConnection =>
  class implements PrinterConnection {
    readonly DEVICE_TYPE_PRINTER = 'type_printer';
    private connection = 0;

    connect(_host: string, _port: number, callback: (result: string) => void): void {
      this.connection++;
      setTimeout(() => callback('OK'), 50);
    }

    createDevice(_id: string, _type: string, _options: object, callback: (printer: NetworkPrinter) => void): void {
      const { connection } = this;
      let image = '';
      const printer: NetworkPrinter = {
        ALIGN_CENTER: 'center',
        CUT_FEED: 'feed',
        addTextAlign: () => undefined,
        addImage: ({ canvas }) => (image = canvas.toDataURL()),
        addText: () => undefined,
        addCut: () => undefined,
        onreceive: null,
        send: () => {
          const ms = pause();
          // After a reconnection, the old printer object still accepts receipts but never prints them. The real device
          // does the same.
          if (ms === undefined || connection !== this.connection) return;
          const { onreceive } = printer;
          setTimeout(() => {
            try {
              print(image);
              onreceive?.({ success: true });
            } catch (error) {
              onreceive?.({ success: false, code: CODES[String(error)] });
            }
          }, ms);
        },
      };
      callback(printer);
    }
  };
