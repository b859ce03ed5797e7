import type { NetworkPrinter, PrinterConnection } from '../../betting/receipts/network-printer.service';

interface NetworkPrinterRules {
  /** Takes a receipt's picture. Throws a refusal in the words of a terminal's host. */
  print(image: string): void;
  /** Milliseconds until the printer says what became of a receipt; undefined: it never does. */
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
          // A printer of an earlier connection accepts every receipt, but prints nothing and never answers.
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
