import { installation } from '../../../environments/installation';
import type { Piece } from './layout';

const WIDTH = 290;
/**
 * Milliseconds that the first receipt waits for the sponsors' picture. After that, it is printed without the picture.
 */
let timeout = 5_000;

let picture: HTMLImageElement | undefined;
let loading: Promise<unknown> | undefined;

/**
 * Loads the sponsors' picture. Only the first receipt waits for it. After a failure, the next receipt starts a new
 * attempt but doesn't wait.
 */
export async function loadSponsors(): Promise<void> {
  if (!installation.sponsorsPicture) return;
  loading ??= Promise.race([
    load(installation.sponsorsPicture),
    new Promise((resolve) => setTimeout(resolve, timeout)),
  ]);
  timeout = 0;
  await loading;
}

async function load(address: string): Promise<void> {
  const image = new Image();
  // Without CORS, the picture would taint the canvas, and the receipt's pixels couldn't be read.
  image.crossOrigin = 'anonymous';
  image.src = address;
  try {
    await image.decode();
    picture = image;
  } catch (error) {
    console.error('The receipts lack the sponsors', error);
    loading = undefined;
  }
}

/**
 * The sponsors' picture, or undefined until it is loaded. A picture one pixel wide is a placeholder and isn't printed.
 */
export function sponsors(): Piece | undefined {
  if (!picture || picture.naturalWidth <= 1) return undefined;
  const image = picture;
  const height = (WIDTH * image.naturalHeight) / image.naturalWidth;
  return { width: WIDTH, height, paint: (context, x, y) => context.drawImage(image, x, y, WIDTH, height) };
}
