import { installation } from '../../../environments/installation';
import type { Piece } from './layout';

const WIDTH = 290;
/** A receipt without the sponsors is better than none. */
const PATIENCE = 5_000;

let picture: HTMLImageElement | undefined;
let loading: Promise<unknown> | undefined;

/**
 * Loads the operator's picture of his sponsors with the first receipt, the only one that waits for a slow picture. After a
 * failure the next receipt tries again.
 */
export async function loadSponsors(): Promise<void> {
  if (!installation.sponsorsPicture) return;
  loading ??= Promise.race([
    load(installation.sponsorsPicture),
    new Promise((resolve) => setTimeout(resolve, PATIENCE)),
  ]);
  await loading;
}

async function load(address: string): Promise<void> {
  const image = new Image();
  // Else the browser refuses to hand out the receipt's pixels.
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

/** Nothing for a picture of a single pixel, too: it holds the place of sponsors to come. */
export function sponsors(): Piece | undefined {
  if (!picture || picture.naturalWidth <= 1) return undefined;
  const image = picture;
  const height = (WIDTH * image.naturalHeight) / image.naturalWidth;
  return { width: WIDTH, height, paint: (context, x, y) => context.drawImage(image, x, y, WIDTH, height) };
}
