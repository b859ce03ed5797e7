import type { Page } from '@playwright/test';
import jsqr from 'jsqr';
import { toDataURL } from 'qrcode';
import { expect } from './test.ts';

/** The imitated printer. An address with `?fakeApi=1` switches it on. */
export class ReceiptTray {
  readonly #page: Page;

  constructor(page: Page) {
    this.#page = page;
  }

  get #receipts() {
    return this.#page.locator('receipt-tray img');
  }

  /** Waits until `count` receipts lie in the tray. */
  async has(count: number): Promise<void> {
    await expect(this.#receipts).toHaveCount(count);
  }

  /** Lays a receipt with this code on top of the tray, for the camera to read. */
  async show(code: string): Promise<void> {
    await this.#page.locator('receipt-tray .panel').evaluate(
      (panel, address) => {
        panel.querySelector('.laid-on')?.remove();
        panel.prepend(Object.assign(new Image(), { className: 'laid-on', src: address }));
      },
      await toDataURL(code, { width: 500 }),
    );
  }

  /** Switches a fault of the imitated printer on or off, such as "Brak papieru". */
  async turn(fault: string): Promise<void> {
    const tab = this.#page.locator('receipt-tray .tab');
    // The app's tap shield also blocks taps on the imitated devices: wait until it has gone.
    await expect(this.#page.locator('.qv-tap-shield, [data-held]')).toHaveCount(0);
    await tab.click();
    await this.#page.locator('receipt-tray').getByLabel(fault).click();
    await tab.click();
  }

  /** A small picture of the last receipt, for comparing. */
  async picture(width = 200): Promise<Buffer> {
    const address = await this.#receipts.first().evaluate((image: HTMLImageElement, width) => {
      const canvas = document.createElement('canvas');
      canvas.width = width;
      canvas.height = Math.round((image.naturalHeight * width) / image.naturalWidth);
      const context = canvas.getContext('2d')!;
      context.imageSmoothingQuality = 'high';
      context.drawImage(image, 0, 0, canvas.width, canvas.height);
      const pixels = context.getImageData(0, 0, canvas.width, canvas.height);
      // Reduces the picture to four shades of grey, which makes a small file.
      pixels.data.forEach((shade, index) => (pixels.data[index] = 85 * Math.round(shade / 85)));
      context.putImageData(pixels, 0, 0);
      return canvas.toDataURL();
    }, width);
    return Buffer.from(address.split(',')[1]!, 'base64');
  }

  /** What the app's scanner would read on the last receipt. */
  async code(): Promise<string | undefined> {
    const { width, height, grey } = await this.#receipts.first().evaluate((image: HTMLImageElement) => {
      const { naturalWidth: width, naturalHeight: height } = image;
      const context = Object.assign(document.createElement('canvas'), { width, height }).getContext('2d')!;
      context.drawImage(image, 0, 0);
      const { data } = context.getImageData(0, 0, width, height);
      let grey = '';
      for (let index = 0; index < data.length; index += 4) grey += data[index]! > 127 ? '1' : '0';
      return { width, height, grey };
    });
    const pixels = new Uint8ClampedArray(4 * width * height);
    for (let index = 0; index < grey.length; index++)
      pixels.fill(grey[index] === '1' ? 255 : 0, 4 * index, 4 * index + 4);
    return jsqr(pixels, width, height)?.data;
  }
}

/** Holds the last receipt before the device's camera, until the camera is covered. Call it before the page opens. */
export async function pointCameraAtTray(page: Page): Promise<void> {
  await page.addInitScript(() => {
    // The script also runs on "about:blank", which has no cameras.
    if (!navigator.mediaDevices) return;
    const canvas = Object.assign(document.createElement('canvas'), { width: 600, height: 800 });
    const context = canvas.getContext('2d')!;
    setInterval(() => {
      const receipt = document.querySelector<HTMLImageElement>('receipt-tray img');
      context.fillStyle = '#fff';
      context.fillRect(0, 0, canvas.width, canvas.height);
      if (!receipt?.naturalWidth || document.body.dataset['camera'] === 'covered') return;
      // The code is at the end of a receipt, so that end is drawn into the camera's picture.
      context.drawImage(receipt, 50, canvas.height - receipt.naturalHeight);
    }, 100);
    Object.assign(navigator.mediaDevices, {
      enumerateDevices: async () => [{ kind: 'videoinput', deviceId: 'tray' }],
      getUserMedia: async () => canvas.captureStream(10),
    });
  });
}

export const coverCamera = (page: Page, isCovered: boolean): Promise<void> =>
  page.evaluate((state) => void (document.body.dataset['camera'] = state), isCovered ? 'covered' : 'open');
