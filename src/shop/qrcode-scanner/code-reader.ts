import { BarcodeType } from '../../records/shop.enums';

/**
 * Longest side of the frames that are searched for a code, in pixels. That is enough for every printed code, and larger
 * frames only take longer.
 */
const LONGEST_SIDE = 800;

export type CodeReader = (video: HTMLVideoElement) => string | undefined;

/**
 * Returns a function that finds a code of this kind in a video's current frame, or undefined where codes are only
 * typed.
 */
export async function codeReader(kind: BarcodeType): Promise<CodeReader | undefined> {
  const canvas = document.createElement('canvas');
  const context = canvas.getContext('2d', { willReadFrequently: true });
  const find = await finderOf(kind);
  if (!context || !find) return undefined;
  return (video) => {
    const { videoWidth, videoHeight } = video;
    if (!videoWidth) return undefined;
    const scale = Math.min(1, LONGEST_SIDE / Math.max(videoWidth, videoHeight));
    Object.assign(canvas, { width: videoWidth * scale, height: videoHeight * scale });
    context.drawImage(video, 0, 0, canvas.width, canvas.height);
    return find(context.getImageData(0, 0, canvas.width, canvas.height));
  };
}

type Finder = (frame: ImageData) => string | undefined;

/**
 * Each kind of code has a library of its own. The one for barcodes could read both, but is less reliable with long QR
 * codes, such as a cashier's login code.
 */
async function finderOf(kind: BarcodeType): Promise<Finder | undefined> {
  if (kind === BarcodeType.Qr) {
    const { default: read } = await import('jsqr');
    return ({ data, width, height }) => read(data, width, height)?.data || undefined;
  }
  return kind === BarcodeType.Barcode ? (await import('./read-barcode')).readBarcode : undefined;
}
