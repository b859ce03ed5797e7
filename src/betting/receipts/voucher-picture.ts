const LOAD_TIMEOUT = 30_000;

/** Loads a voucher's picture and returns it as a PNG data URL. Rejects if loading takes too long. */
export async function voucherPicture(address: string): Promise<string> {
  const image = new Image();
  // Without CORS, the picture would taint the canvas, and its pixels couldn't be read.
  image.crossOrigin = 'anonymous';
  image.src = address;
  const tooLate = new Promise<never>((_, reject) =>
    setTimeout(() => reject(new Error('The voucher has not come')), LOAD_TIMEOUT),
  );
  await Promise.race([image.decode(), tooLate]);
  const canvas = document.createElement('canvas');
  canvas.width = image.naturalWidth;
  canvas.height = image.naturalHeight;
  canvas.getContext('2d')!.drawImage(image, 0, 0);
  return canvas.toDataURL('image/png');
}
