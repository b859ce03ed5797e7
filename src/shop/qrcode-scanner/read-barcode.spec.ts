import drawBars from 'jsbarcode';
import { readBarcode } from './read-barcode';

const [MODULE, MARGIN, HEIGHT] = [3, 30, 100];

/** A camera frame that shows a barcode like those on receipts. */
function frame(text: string): ImageData {
  const drawing: { encodings?: { data: string }[] } = {};
  drawBars(drawing, text, { format: 'CODE128' });
  const modules = drawing.encodings![0]!.data;
  const width = modules.length * MODULE + 2 * MARGIN;
  const pixels = Uint32Array.from({ length: width * HEIGHT }, (_, index) =>
    modules[Math.floor(((index % width) - MARGIN) / MODULE)] === '1' ? 0xff000000 : 0xffffffff,
  );
  return { data: new Uint8ClampedArray(pixels.buffer), width, height: HEIGHT } as ImageData;
}

it.each(['POS:2UKMHW0PO1I5V68JTS7DF9', 'ABCD1234', 'merchant:a-Z_0'])('reads %s', (text) => {
  expect(readBarcode(frame(text))).toBe(text);
});
