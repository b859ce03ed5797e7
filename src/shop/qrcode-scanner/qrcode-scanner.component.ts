import { Component, DestroyRef, type ElementRef, afterNextRender, inject, output, viewChild } from '@angular/core';
import { environment } from '../../environments/environment';
import { UserMediaService } from '../../core/device/user-media.service';
import type { CodeError } from '../qrcode-type-recognition/qrcode-type-recognition.service';
import { BarcodeType } from '../../records/shop.enums';

/** Frames a second are more than a hand needs, and reading one takes the phone a while. */
const READ_INTERVAL = 200;

/** Reads codes from the camera, and from a field where there is none. */
@Component({
  selector: 'qrcode-scanner',
  template: `
    <video #video autoplay muted playsinline></video>
    <form class="qv-with-btn" (submit)="$event.preventDefault(); next(field.value)">
      <input #field class="qv-input" placeholder="Kod kuponu" aria-label="Kod kuponu" autocomplete="off" />
      <button class="qv-btn qv-btn-main">Następny</button>
    </form>
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--qv-4);
    }
    video {
      width: 100%;
      aspect-ratio: 4 / 3;
      object-fit: cover;
      border-radius: var(--qv-r-lg);
      background: var(--qv-night);
    }
    form {
      display: grid;
      grid-template-columns: minmax(0, 1fr) auto;
      gap: var(--qv-2);
    }
  `,
})
export class QrcodeScannerComponent {
  readonly code = output<string>();
  readonly error = output<CodeError>();

  private readonly userMediaService = inject(UserMediaService);
  private readonly video = viewChild.required<ElementRef<HTMLVideoElement>>('video');
  private stream?: MediaStream;
  private reading?: ReturnType<typeof setInterval>;
  private isClosed = false;

  constructor() {
    afterNextRender(() => {
      if (environment.terminal.barcodeType === BarcodeType.Qr)
        this.openCamera().catch(({ name, message }: Error) => this.error.emit({ name, message }));
    });
    inject(DestroyRef).onDestroy(() => this.close());
  }

  protected next(text: string): void {
    this.code.emit(text.toUpperCase());
  }

  private async openCamera(): Promise<void> {
    const devices = await navigator.mediaDevices.enumerateDevices();
    const camera = devices.filter(({ kind }) => kind === 'videoinput').at(-1);
    this.stream = await this.userMediaService.getStream({ audio: false, video: { deviceId: camera?.deviceId ?? '' } });
    const { default: read } = await import('jsqr');
    // The dialog may have closed while the user was asked.
    if (this.isClosed) return this.close();
    const video = this.video().nativeElement;
    video.srcObject = this.stream;
    const canvas = document.createElement('canvas');
    const context = canvas.getContext('2d', { willReadFrequently: true });
    this.reading = setInterval(() => {
      const { videoWidth: width, videoHeight: height } = video;
      if (!context || !width) return;
      Object.assign(canvas, { width, height });
      context.drawImage(video, 0, 0);
      const found = read(context.getImageData(0, 0, width, height).data, width, height);
      if (found?.data) this.code.emit(found.data);
    }, READ_INTERVAL);
  }

  private close(): void {
    this.isClosed = true;
    clearInterval(this.reading);
    this.stream?.getTracks().forEach((track) => track.stop());
  }
}
