import { Component, computed, inject, signal } from '@angular/core';
import { type CodeError, QrcodeTypeRecognitionService } from '../qrcode-scanner/qrcode-type-recognition.service';
import { ModalComponent } from '../../ui/dialogs/modal.component';
import { BarcodeTypeLabelComponent } from '../../ui/views/barcode-type-label.component';
import { QrcodeScannerComponent } from '../qrcode-scanner/qrcode-scanner.component';

/** The dialog that blocks a terminal whose credit has reached the limit, until a cashier logs in. */
@Component({
  selector: 'block-terminal',
  imports: [BarcodeTypeLabelComponent, ModalComponent, QrcodeScannerComponent],
  template: `
    <app-modal [isClosable]="false">
      <span class="modal-header">Skan <barcode-type-label /></span>
      <div class="modal-context">
        @if (error(); as error) {
          <div class="qv-banner is-error" role="alert">
            <div>
              @switch (error.name) {
                @case ('NotAllowedError') {
                  <p>Nie można odczytać <barcode-type-label /> kod.</p>
                  <p>Włącz dostęp do kamery z poziomu ustawień swojej przeglądarki.</p>
                  <button type="button" class="qv-link" (click)="scanner.retry()">Spróbuj ponownie.</button>
                }
                @case ('WrongCode') {
                  Nieprawidłowy kod.
                }
                @default {
                  {{ error.message }}
                }
              }
            </div>
          </div>
        }
        <p>Limit został przekroczony. Poproś pracownika o pomoc.</p>
        <qrcode-scanner #scanner (code)="onCode($event)" (error)="cameraError.set($event)" />
      </div>
    </app-modal>
  `,
  styles: `
    .modal-context {
      display: grid;
      gap: var(--qv-3);
    }
  `,
})
export class BlockTerminalComponent {
  private readonly recognition = inject(QrcodeTypeRecognitionService);
  protected readonly cameraError = signal<CodeError | null>(null);
  protected readonly error = computed(() => this.recognition.error() ?? this.cameraError());

  protected onCode(code: string): void {
    this.cameraError.set(null);
    void this.recognition.checkQrcodeType(code);
  }
}
