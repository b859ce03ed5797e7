import { installation } from '../../../environments/installation';
import type { Piece } from './layout';

const WIDTH = 290;
/** Milliseconds that the first receipt waits for the sponsors' picture: a receipt without it is better than none. */
let timeout = 5_000;

let picture: HTMLImageElement | undefined;
let loading: Promise<unknown> | undefined;

/**
 * Loads the picture of the operator's sponsors with the first receipt. Only that receipt waits for a slow picture.
 * After a failure the next receipt loads the picture again, but is printed without waiting for it.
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
  // Without this the browser refuses to hand out the pixels of a receipt with the picture on it.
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
 * The sponsors' picture, once it is loaded. A picture of a single pixel is a placeholder for later sponsors, and isn't
 * printed.
 */
export function sponsors(): Piece | undefined {
  if (!picture || picture.naturalWidth <= 1) return undefined;
  const image = picture;
  const height = (WIDTH * image.naturalHeight) / image.naturalWidth;
  return { width: WIDTH, height, paint: (context, x, y) => context.drawImage(image, x, y, WIDTH, height) };
}
