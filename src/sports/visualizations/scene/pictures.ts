import { Picture } from './nodes';

/** Loads an SVG file as a picture that is sharp at every size. */
export async function loadPicture(address: string): Promise<Picture> {
  const image = new Image();
  image.src = address;
  await image.decode();
  const { naturalWidth: width, naturalHeight: height } = image;
  return new Picture(width, height, (pen) => pen.drawImage(image, 0, 0, width, height));
}
