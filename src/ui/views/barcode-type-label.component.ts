import { Component } from '@angular/core';
import { environment } from '../../environments/environment';
import { BarcodeType } from '../../records/shop.enums';

const LABELS: Partial<Record<BarcodeType, string>> = { [BarcodeType.Qr]: 'QR', [BarcodeType.Barcode]: 'KOD KRESKOWY' };

/** Names the kind of code that this installation prints and scans. */
@Component({ selector: 'barcode-type-label', template: `{{ label }}` })
export class BarcodeTypeLabelComponent {
  protected readonly label = LABELS[environment.terminal.barcodeType];
}
