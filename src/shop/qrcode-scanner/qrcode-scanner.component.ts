import { Component, DestroyRef, type ElementRef, afterNextRender, inject, output, viewChild } from '@angular/core';
import { environment } from '../../environments/environment';
import { UserMediaService } from '../../core/device/user-media.service';
import { type CodeError, QrcodeTypeRecognitionService } from './qrcode-type-recognition.service';
import { type CodeReader, codeReader } from './code-reader';

/**
 * Milliseconds between two searches for a code. Each search blocks the page for a moment, so the pauses let the user's
 * taps through.
 */
const READ_INTERVAL = 200;
/** Milliseconds until the app tries again to open a camera that was disconnected or is in use elsewhere. */
const REOPEN_DELAY = 2000;
const NO_CAMERA = 'To urządzenie nie ma kamery.';
/** Shown if the camera can't be opened, for example because another app is using it. */
const CAMERA_FAILS = 'Kamera jest niedostępna.';

/** Reads codes from the camera or from a text field. */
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
  /** Emits problems with the camera, and null when the camera works again. */
  readonly error = output<CodeError | null>();

  private readonly userMediaService = inject(UserMediaService);
  private readonly recognition = inject(QrcodeTypeRecognitionService);
  private readonly video = viewChild.required<ElementRef<HTMLVideoElement>>('video');
  private stream?: MediaStream;
  private reading?: ReturnType<typeof setTimeout>;
  private reopening?: ReturnType<typeof setTimeout>;
  /** Counts the attempts to open the camera, so that outdated attempts can be dropped. */
  private turn = 0;
  private lastError = '';

  constructor() {
    afterNextRender(() => void this.open());
    inject(DestroyRef).onDestroy(() => this.close());
  }

  retry(): void {
    this.close();
    this.tell(null);
    void this.open();
  }

  protected next(field: HTMLInputElement): void {
    this.code.emit(field.value.replace(/\s/g, '').toUpperCase());
    // A code that is refused at once, for example because the terminal has no paper, is removed from the field.
    // Otherwise, somebody else could use it while the customer looks for help.
    if (this.recognition.error()) field.value = '';
  }

  private async open(): Promise<void> {
    const turn = ++this.turn;
    try {
      const read = await codeReader(environment.terminal.barcodeType);
      if (!read || turn !== this.turn) return;
      const stream = await this.openCamera();
      // The dialog may have been closed while the browser asked for permission to use the camera.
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
      // Retrying is pointless if the user has denied access to the camera.
      if (name !== 'NotAllowedError') this.lose(turn);
    }
  }

  private async openCamera(): Promise<MediaStream> {
    const stream = await this.openLast();
    // The app needs the last camera in the browser's list. Cameras have no ids until the user has allowed access, so
    // the browser may have opened another one.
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
      // Schedules the next reading before the code is emitted. If a listener then closes the camera, that reading is
      // cancelled, too.
      this.readFrames(read);
      if (text && !this.recognition.hasJustChecked(text)) this.code.emit(text);
    }, READ_INTERVAL);
  }

  /** Emits a camera problem only once, even if each retry fails in the same way. */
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
