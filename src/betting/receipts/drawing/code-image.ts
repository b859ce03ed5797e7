import drawBars from 'jsbarcode';
import { toCanvas } from 'qrcode';
import { environment } from '../../../environments/environment';
import { BarcodeType } from '../../../records/shop.enums';

/** Draws a barcode or a QR code, depending on the operator's settings. */
export const drawCode = async (content: string, size: number, paperWidth: number): Promise<HTMLCanvasElement> =>
  environment.terminal.barcodeType === BarcodeType.Barcode
    ? drawBarcode(content, paperWidth)
    : drawQrCode(content, size);

async function drawQrCode(content: string, width: number): Promise<HTMLCanvasElement> {
  const canvas = document.createElement('canvas');
  await toCanvas(canvas, content, { errorCorrectionLevel: 'L', width, margin: 0 });
  return canvas;
}

/**
 * Draws the widest bars that fit on the paper. Their width is a whole number of pixels, because scanners can't read
 * blurred bars.
 */
function drawBarcode(content: string, paperWidth: number): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  for (const width of [3, 2, 1]) {
    drawBars(canvas, content, { format: 'CODE128', width, height: 100, margin: 10, displayValue: false });
    if (canvas.width <= paperWidth) return canvas;
  }
  throw new Error(`A code of ${content.length} characters is wider than the paper`);
}
