// These files are imported one by one: the library's index brings the readers and writers of all kinds of codes.
import BinaryBitmap from '@zxing/library/es2015/core/BinaryBitmap';
import RGBLuminanceSource from '@zxing/library/es2015/core/RGBLuminanceSource';
import HybridBinarizer from '@zxing/library/es2015/core/common/HybridBinarizer';
import MultiFormatOneDReader from '@zxing/library/es2015/core/oned/MultiFormatOneDReader';

/** The text of the 1-D code in a frame. */
export function readBarcode({ data, width, height }: ImageData): string | undefined {
  const picture = new RGBLuminanceSource(new Int32Array(data.buffer), width, height);
  try {
    return new MultiFormatOneDReader().decode(new BinaryBitmap(new HybridBinarizer(picture))).getText();
  } catch {
    // This frame of the camera shows no code.
    return undefined;
  }
}
