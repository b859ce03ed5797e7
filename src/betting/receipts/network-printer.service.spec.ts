import { TestBed } from '@angular/core/testing';
import { installation } from '../../environments/installation';
import { EpsonService, type NetworkPrinter } from './network-printer.service';

const image = { getContext: () => null } as unknown as HTMLCanvasElement;

it('each receipt gets a new connection on the same device, and a refusal comes with its reason', async () => {
  const answers = [
    { success: true },
    { success: false, code: 'EPTR_REC_EMPTY' },
    { success: false, code: 'EPTR_COVER_OPEN' },
    { success: false, code: 'RequestEntityTooLarge' },
  ];
  const made: string[] = [];
  globalThis.epson = {
    ePOSDevice: class {
      readonly DEVICE_TYPE_PRINTER = '';
      constructor() {
        made.push('device');
      }
      connect(_host: string, _port: number, done: (result: string) => void) {
        made.push('connection');
        done('OK');
      }
      createDevice(_id: string, _type: string, _options: object, done: (printer: NetworkPrinter) => void) {
        const nothing = () => undefined;
        const printer = { addTextAlign: nothing, addImage: nothing, addText: nothing, addCut: nothing };
        const send = () => device.onreceive!(answers.shift()!);
        const device: NetworkPrinter = { ...printer, ALIGN_CENTER: '', CUT_FEED: '', onreceive: null, send };
        done(device);
      }
    },
  };
  installation.receiptPrinter = { scriptUrl: '', host: 'printer' };
  const printer = TestBed.inject(EpsonService);
  const print = async () => {
    await printer.connect();
    return printer.print(image).catch(({ message }: Error) => message);
  };
  const results = [await print(), await print(), await print(), await print()];
  expect(results).toEqual([undefined, 'Brak papieru', 'Otwarta pokrywa drukarki', 'Printout is too big']);
  expect(made).toEqual(['device', 'connection', 'connection', 'connection', 'connection']);
  delete installation.receiptPrinter;
  globalThis.epson = undefined;
});
