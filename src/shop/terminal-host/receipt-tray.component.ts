import { Component, effect, signal } from '@angular/core';
import { installation } from '../../environments/installation';
import { imitatedNetworkPrinter } from './imitated-network-printer';

const SLOW = 8_000;

/** Shows the receipts of the imitated printers, newest first. Its switches simulate faults, such as missing paper. */
@Component({
  selector: 'receipt-tray',
  template: `
    <button type="button" class="tab" [attr.aria-expanded]="isOpen()" (click)="isOpen.set(!isOpen())">
      Drukarka: {{ receipts().length }}
    </button>
    <!-- The closed tray is hidden and not removed, because tests read the images in it. -->
    <div class="panel" [hidden]="!isOpen()">
      @for (fault of faults; track fault.name) {
        <label
          ><input type="checkbox" [checked]="fault.isOn()" (change)="fault.isOn.set(!fault.isOn())" />
          {{ fault.name }}</label
        >
      }
      @for (receipt of receipts(); track $index) {
        <img [src]="receipt" alt="Wydruk" />
      }
    </div>
  `,
  styleUrl: './imitated-device.css',
  styles: `
    :host {
      top: 35%;
    }
    .tab {
      min-width: 7rem;
      border-radius: 0 0 var(--qv-r) 0;
    }
    .panel {
      position: fixed;
      inset: var(--qv-4) var(--qv-4) var(--qv-4) 2rem;
      overflow-y: auto;
      padding: var(--qv-4);
      background: var(--qv-fill);
      box-shadow: var(--qv-shadow-sheet);
    }
    label {
      display: block;
      padding: var(--qv-1);
    }
    img {
      max-width: 100%;
      margin-top: var(--qv-4);
    }
  `,
})
export class ReceiptTrayComponent {
  readonly receipts = signal<readonly string[]>([]);
  protected readonly isOpen = signal(false);
  private readonly isPaperOut = signal(false);
  private readonly isTooLong = signal(false);
  private readonly isNetwork = signal(false);
  private readonly isSlow = signal(false);
  private readonly isSilent = signal(false);
  protected readonly faults = [
    { name: 'Brak papieru', isOn: this.isPaperOut },
    { name: 'Następny wydruk za długi', isOn: this.isTooLong },
    { name: 'Drukarka sieciowa', isOn: this.isNetwork },
    { name: 'Sieciowa: powolna', isOn: this.isSlow },
    { name: 'Sieciowa: nie odpowiada', isOn: this.isSilent },
  ];

  constructor() {
    const { receiptPrinter } = installation;
    effect(() => {
      installation.receiptPrinter = this.isNetwork() ? { scriptUrl: '', host: 'tray' } : receiptPrinter;
    });
    globalThis.epson ??= {
      ePOSDevice: imitatedNetworkPrinter({
        print: (image) => this.print(image),
        pause: () => (this.isSilent() ? undefined : this.isSlow() ? SLOW : 100),
      }),
    };
  }

  print(image: string): void {
    if (this.isPaperOut()) throw 'Brak papieru';
    if (this.isTooLong()) {
      this.isTooLong.set(false);
      throw 'Printout is too big';
    }
    this.receipts.update((receipts) => [image, ...receipts]);
  }
}
