import { Component, DestroyRef, type ElementRef, afterNextRender, inject, output, viewChild } from '@angular/core';
import { environment } from '../../environments/environment';
import { UserMediaService } from '../../core/device/user-media.service';
import { type CodeError, QrcodeTypeRecognitionService } from './qrcode-type-recognition.service';
import { type CodeReader, codeReader } from './code-reader';

/** Milliseconds between two readings of the camera: each takes a phone a while, and taps want their turn too. */
const READ_INTERVAL = 200;
/** Milliseconds until a camera that was lost, or is in use elsewhere, is asked for again. */
const REOPEN_DELAY = 2000;
const NO_CAMERA = 'To urządzenie nie ma kamery.';
/** The camera may be in use elsewhere; the browser's own words for it are English. */
const CAMERA_FAILS = 'Kamera jest niedostępna.';

/** Reads codes from the camera, and from a field where there is none. */
@Component({
  selector: 'qrcode-scanner',
  template: `
    <video #video autoplay playsinline [muted]="true"></video>
    <form class="qv-with-btn" (submit)="$event.preventDefault(); next(field)">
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
  /** What is wrong with the camera; null when it is there again. */
  readonly error = output<CodeError | null>();

  private readonly userMediaService = inject(UserMediaService);
  private readonly recognition = inject(QrcodeTypeRecognitionService);
  private readonly video = viewChild.required<ElementRef<HTMLVideoElement>>('video');
  private stream?: MediaStream;
  private reading?: ReturnType<typeof setTimeout>;
  private reopening?: ReturnType<typeof setTimeout>;
  /** Counts the openings of the camera: each new one ends the one before. */
  private turn = 0;
  private lastError = '';

  constructor() {
    afterNextRender(() => void this.open());
    inject(DestroyRef).onDestroy(() => this.close());
  }

  /** Closes the camera and asks for it anew. */
  retry(): void {
    this.close();
    this.tell(null);
    void this.open();
  }

  protected next(field: HTMLInputElement): void {
    this.code.emit(field.value.replace(/\s/g, '').toUpperCase());
    // A terminal without paper, or one that is blocked, refuses a code at once: its customer goes for help, and whoever
    // comes next could cash the code.
    if (this.recognition.error()) field.value = '';
  }

  private async open(): Promise<void> {
    const turn = ++this.turn;
    try {
      const read = await codeReader(environment.terminal.barcodeType);
      if (!read || turn !== this.turn) return;
      const stream = await this.openCamera();
      // The dialog may have closed while the user was asked for the camera.
      if (turn !== this.turn) return stop(stream);
      this.stream = stream;
      stream.getVideoTracks()[0]?.addEventListener('ended', () => this.lose(turn));
      this.video().nativeElement.srcObject = stream;
      this.tell(null);
      this.readFrames(read);
    } catch (error) {
      if (turn !== this.turn) return;
      const { name } = error as Error;
      this.tell({ name, message: name === 'NotFoundError' ? NO_CAMERA : CAMERA_FAILS });
      // Where the user has refused the camera, only he can take that back: trying again is no use.
      if (name !== 'NotAllowedError') this.lose(turn);
    }
  }

  private async openCamera(): Promise<MediaStream> {
    const stream = await this.openLast();
    // Cameras have no ids until the user has allowed their use: the browser may have opened another camera than the
    // last one, which is wanted.
    const given = stream.getVideoTracks()[0]?.getSettings().deviceId;
    const last = await lastCamera();
    if (!given || !last || given === last) return stream;
    stop(stream);
    return this.openLast();
  }

  private async openLast(): Promise<MediaStream> {
    const deviceId = await lastCamera();
    return this.userMediaService.getStream({
      audio: false,
      video: deviceId ? { deviceId: { exact: deviceId } } : true,
    });
  }

  private lose(turn: number): void {
    if (turn !== this.turn) return;
    this.close();
    this.reopening = setTimeout(() => void this.open(), REOPEN_DELAY);
  }

  private readFrames(read: CodeReader): void {
    this.reading = setTimeout(() => {
      const text = read(this.video().nativeElement);
      // The next frame's reading is set up before the code is reported: what the code opens may close the camera.
      this.readFrames(read);
      if (text && !this.recognition.hasJustChecked(text)) this.code.emit(text);
    }, READ_INTERVAL);
  }

  /** Tells what is wrong with the camera only once, however often the camera is tried. */
  private tell(error: CodeError | null): void {
    const text = error ? error.name + error.message : '';
    if (text !== this.lastError) this.error.emit(error);
    this.lastError = text;
  }

  private close(): void {
    this.turn++;
    clearTimeout(this.reopening);
    clearTimeout(this.reading);
    stop(this.stream);
    this.stream = undefined;
  }
}

const stop = (stream?: MediaStream): void => stream?.getTracks().forEach((track) => track.stop());

async function lastCamera(): Promise<string> {
  const devices = await navigator.mediaDevices.enumerateDevices();
  return devices.filter(({ kind }) => kind === 'videoinput').at(-1)?.deviceId ?? '';
}
