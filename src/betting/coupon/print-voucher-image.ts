import type { TerminalHost } from '../../native/terminal-host';

/** Prints the picture at that address. Fails without a printer, and when the picture can't be loaded. */
export async function printVoucherImage(host: Partial<TerminalHost>, address: string): Promise<void> {
  if (!host.TerminalPrint) throw new Error('There is no printer');
  const image = new Image();
  // Else the browser refuses to hand out the pixels.
  image.crossOrigin = 'anonymous';
  image.src = address;
  await image.decode();
  const canvas = document.createElement('canvas');
  canvas.width = image.naturalWidth;
  canvas.height = image.naturalHeight;
  canvas.getContext('2d')!.drawImage(image, 0, 0);
  host.TerminalPrint(canvas.toDataURL('image/png'));
}
