import { type Picture, paint } from './nodes';

/** Reads a vector file and draws it once at the screen's density. */
export async function loadPicture(address: string): Promise<Picture> {
  const image = new Image();
  image.src = address;
  await image.decode();
  const { naturalWidth: width, naturalHeight: height } = image;
  return paint(width, height, (pen) => pen.drawImage(image, 0, 0, width, height));
}
