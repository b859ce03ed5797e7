import { BarcodeType } from '../../records/shop.enums';

/** Enough for every printed code; larger frames only take longer. */
const LONGEST_SIDE = 800;

export type CodeReader = (video: HTMLVideoElement) => string | undefined;

/** Finds a code of the installation's kind in a video's present frame; undefined where codes are only typed. */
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
    return find(canvas, context);
  };
}

type Finder = (canvas: HTMLCanvasElement, context: CanvasRenderingContext2D) => string | undefined;

async function finderOf(kind: BarcodeType): Promise<Finder | undefined> {
  if (kind === BarcodeType.Qr) {
    const { default: read } = await import('jsqr');
    return ({ width, height }, context) =>
      read(context.getImageData(0, 0, width, height).data, width, height)?.data || undefined;
  }
  if (kind !== BarcodeType.Barcode) return undefined;
  const { BrowserMultiFormatOneDReader } = await import('@zxing/browser');
  const reader = new BrowserMultiFormatOneDReader();
  return (canvas) => {
    try {
      return reader.decodeFromCanvas(canvas).getText();
    } catch {
      // A frame without a code.
      return undefined;
    }
  };
}
