import type { TerminalHost } from '../../native/terminal-host';

const LOAD_LIMIT = 30_000;

/**
 * Prints the picture at that address. Fails without a printer, and when the picture doesn't come in time: only the
 * loading is given up, for a print that is called off may come out all the same.
 */
export async function printVoucherImage(host: Partial<TerminalHost>, address: string): Promise<void> {
  if (!host.TerminalPrint) throw new Error('There is no printer');
  const image = new Image();
  // Else the browser refuses to hand out the pixels.
  image.crossOrigin = 'anonymous';
  image.src = address;
  const tooLate = new Promise<never>((_, reject) =>
    setTimeout(() => reject(new Error('The voucher has not come')), LOAD_LIMIT),
  );
  await Promise.race([image.decode(), tooLate]);
  const canvas = document.createElement('canvas');
  canvas.width = image.naturalWidth;
  canvas.height = image.naturalHeight;
  canvas.getContext('2d')!.drawImage(image, 0, 0);
  host.TerminalPrint(canvas.toDataURL('image/png'));
}
