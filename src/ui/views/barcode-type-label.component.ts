import { Component } from '@angular/core';
import { environment } from '../../environments/environment';
import { BarcodeType } from '../../records/shop.enums';

const LABELS: Partial<Record<BarcodeType, string>> = { [BarcodeType.Qr]: 'QR', [BarcodeType.Barcode]: 'KOD KRESKOWY' };

/** Shows which kind of code the shop prints and scans: QR codes or barcodes. */
@Component({ selector: 'barcode-type-label', template: `{{ label }}` })
export class BarcodeTypeLabelComponent {
  protected readonly label = LABELS[environment.terminal.barcodeType];
}
