import { Component, ElementRef, effect, inject, input, output } from '@angular/core';

/** Draws a QR code; receipts take the canvas when it is ready. */
@Component({ selector: 'my-qr-code', template: '' })
export class MyQrCodeComponent {
  readonly value = input('');
  readonly size = input(100);
  readonly level = input<'L' | 'M' | 'Q' | 'H'>('L');
  readonly background = input('white');
  readonly backgroundAlpha = input(1);
  readonly foreground = input('black');
  readonly foregroundAlpha = input(1);
  readonly padding = input<number>();
  readonly mime = input('image/png');
  /** The drawing canvas itself instead of an image. */
  readonly canvas = input(false);
  readonly qrGenerated = output<void>();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private latest = 0;

  constructor() {
    effect(() => void this.generate());
  }

  async generate(): Promise<void> {
    const value = this.value();
    const options = {
      errorCorrectionLevel: this.level(),
      width: this.size(),
      margin: this.padding() ?? 0,
      color: {
        dark: hexColour(this.foreground(), this.foregroundAlpha()),
        light: hexColour(this.background(), this.backgroundAlpha()),
      },
    };
    const [asCanvas, mime, drawing] = [this.canvas(), this.mime(), ++this.latest];
    this.element.replaceChildren();
    try {
      const { default: library } = await import('qrcode');
      const canvas = document.createElement('canvas');
      // The library refuses an empty text; a code without content is drawn as one blank.
      await library.toCanvas(canvas, value || ' ', options);
      if (drawing !== this.latest) return;
      this.element.replaceChildren(asCanvas ? canvas : imageOf(canvas, mime));
    } catch (error) {
      console.error(`Could not generate QR Code: ${(error as Error).message}`);
    }
    if (value && drawing === this.latest) this.qrGenerated.emit();
  }
}

function imageOf(canvas: HTMLCanvasElement, mime: string): HTMLImageElement {
  const image = new Image();
  image.src = canvas.toDataURL(mime);
  image.alt = '';
  return image;
}

/** The library takes colours as hexadecimal digits only; the canvas knows them all. */
function hexColour(colour: string, alpha: number): string {
  const context = document.createElement('canvas').getContext('2d');
  if (context) context.fillStyle = colour;
  const digits = /^#[\da-f]{6}$/i.exec(String(context?.fillStyle))?.[0] ?? (colour === 'white' ? '#ffffff' : '#000000');
  return (
    digits +
    Math.round(alpha * 255)
      .toString(16)
      .padStart(2, '0')
  );
}
