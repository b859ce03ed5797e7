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

  async has(count: number): Promise<void> {
    await expect(this.#receipts).toHaveCount(count);
  }

  /** Puts a receipt with this code on top of the tray, where the camera reads it. */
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
    // Waits until the app's tap shield is gone, because it also blocks taps on the imitated devices.
    await expect(this.#page.locator('.qv-tap-shield, [data-held]')).toHaveCount(0);
    await tab.click();
    await this.#page.locator('receipt-tray').getByLabel(fault).click();
    await tab.click();
  }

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

  /** The code on the last receipt, as the app's scanner reads it. */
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

/**
 * Makes the device's camera show the last receipt, until `coverCamera` covers the camera. Must be called before the
 * page opens.
 */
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
      // Shows the lower end of the receipt, because the QR code or barcode is printed there.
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
