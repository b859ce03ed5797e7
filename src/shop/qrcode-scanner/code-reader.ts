import { BarcodeType } from '../../records/shop.enums';

/**
 * Camera frames are scaled down until their longer side has this many pixels. That is enough for all printed codes, and
 * larger frames take longer to search.
 */
const LONGEST_SIDE = 800;

export type CodeReader = (video: HTMLVideoElement) => string | undefined;

/**
 * Returns a function that reads a code from a video's current frame. Returns undefined if codes of this kind can only
 * be typed.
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
 * Barcodes and QR codes are read by different libraries. The barcode library can also read QR codes, but is less
 * reliable with long ones.
 */
async function finderOf(kind: BarcodeType): Promise<Finder | undefined> {
  if (kind === BarcodeType.Qr) {
    const { default: read } = await import('jsqr');
    return ({ data, width, height }) => read(data, width, height)?.data || undefined;
  }
  return kind === BarcodeType.Barcode ? (await import('./read-barcode')).readBarcode : undefined;
}
