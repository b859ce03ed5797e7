const ENCODER = `onmessage = async ({ data }) => {
  const canvas = new OffscreenCanvas(data.width, data.height);
  canvas.getContext('bitmaprenderer').transferFromImageBitmap(data);
  postMessage(await canvas.convertToBlob());
}`;

/** Returns the image as a PNG data URL. A worker encodes it, because a long receipt would block the page. */
export async function pngOf(canvas: HTMLCanvasElement): Promise<string> {
  const file = await encodeAside(canvas).catch(() => encodeHere(canvas));
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(file);
  });
}

async function encodeAside(canvas: HTMLCanvasElement): Promise<Blob> {
  // The worker's code is a string in this file, because the phone app can't load a worker from a separate file.
  const script = URL.createObjectURL(new Blob([ENCODER], { type: 'text/javascript' }));
  const worker = new Worker(script);
  try {
    const image = await createImageBitmap(canvas);
    return await new Promise((resolve, reject) => {
      worker.onmessage = ({ data }: MessageEvent<Blob>) => resolve(data);
      worker.onerror = reject;
      worker.postMessage(image, [image]);
    });
  } finally {
    worker.terminate();
    URL.revokeObjectURL(script);
  }
}

const encodeHere = (canvas: HTMLCanvasElement): Promise<Blob> =>
  new Promise((resolve, reject) =>
    canvas.toBlob((file) => (file ? resolve(file) : reject(new Error('The receipt is too long for an image')))),
  );
