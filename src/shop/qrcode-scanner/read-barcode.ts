// The library is imported file by file, because its index would also load the code for all other formats.
import BinaryBitmap from '@zxing/library/es2015/core/BinaryBitmap';
import RGBLuminanceSource from '@zxing/library/es2015/core/RGBLuminanceSource';
import HybridBinarizer from '@zxing/library/es2015/core/common/HybridBinarizer';
import MultiFormatOneDReader from '@zxing/library/es2015/core/oned/MultiFormatOneDReader';

/** Returns the text of the barcode in a camera frame, if there is one. */
export function readBarcode({ data, width, height }: ImageData): string | undefined {
  const picture = new RGBLuminanceSource(new Int32Array(data.buffer), width, height);
  try {
    return new MultiFormatOneDReader().decode(new BinaryBitmap(new HybridBinarizer(picture))).getText();
  } catch {
    // The frame contains no barcode.
    return undefined;
  }
}
