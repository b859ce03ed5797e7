import { Component, computed, inject, signal } from '@angular/core';
import { type CodeError, QrcodeTypeRecognitionService } from './qrcode-type-recognition.service';
import { ModalComponent } from '../../ui/dialogs/modal.component';
import { BarcodeTypeLabelComponent } from '../../ui/views/barcode-type-label.component';
import { QrcodeScannerComponent } from './qrcode-scanner.component';

const NO_CAMERA = 'Nie możemy odczytać Twojego kodu QR. Sprawdź dostępy swojej kamery w ustawieniach przeglądarki';
const TEXTS: Partial<Record<string, string>> = {
  WrongBetCouponCode: 'Nieprawidłowy kod kuponu.',
  UnknownCode: 'Nieznany kod.',
  NotAllowedError: NO_CAMERA,
};

/** The dialog behind "Sprawdź zakład", in which the user scans or types a code. */
@Component({
  selector: 'qrcode-scanner-view',
  imports: [BarcodeTypeLabelComponent, ModalComponent, QrcodeScannerComponent],
  template: `
    <app-modal>
      <span class="modal-header">Skan <barcode-type-label /></span>
      <div class="modal-context">
        @if (text(); as text) {
          <p class="qv-banner is-error" role="alert">{{ text }}</p>
        }
        <qrcode-scanner (code)="onCode($event)" (error)="onError($event)" />
      </div>
    </app-modal>
  `,
  styles: `
    .qv-banner {
      margin-bottom: var(--qv-3);
    }
  `,
})
export class QrcodeScannerViewComponent {
  private readonly recognition = inject(QrcodeTypeRecognitionService);
  private readonly cameraError = signal<CodeError | null>(null);
  protected readonly text = computed(() => {
    const error = this.recognition.error() ?? this.cameraError();
    return error && (TEXTS[error.name] ?? error.message);
  });

  constructor() {
    // The service may still hold an error from the scanner's previous user.
    this.recognition.error.set(null);
  }

  onCode(code: string): void {
    this.cameraError.set(null);
    void this.recognition.checkQrcodeType(code);
  }

  onError(error: CodeError | null): void {
    this.cameraError.set(error);
  }
}
