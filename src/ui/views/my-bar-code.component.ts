import { Component, type ElementRef, effect, input, output, viewChild } from '@angular/core';

const DRAWN_DELAY = 100;

/** Draws a barcode; receipts take the canvas when it is ready. */
@Component({ selector: 'my-bar-code', template: `<div #area [class]="cssClass()"></div>` })
export class MyBarCodeComponent {
  readonly value = input('');
  readonly elementType = input<'svg' | 'img' | 'canvas'>('svg');
  readonly cssClass = input('barcode');
  readonly format = input('CODE128');
  readonly lineColor = input('#000000');
  readonly width = input(2);
  readonly height = input(100);
  readonly displayValue = input(false);
  readonly fontOptions = input('');
  readonly font = input('monospace');
  readonly textAlign = input('center');
  readonly textPosition = input('bottom');
  readonly textMargin = input(2);
  readonly fontSize = input(20);
  readonly background = input('#ffffff');
  readonly margin = input(10);
  readonly marginTop = input(10);
  readonly marginBottom = input(10);
  readonly marginLeft = input(10);
  readonly marginRight = input(10);
  readonly valid = input<(isValid: boolean) => void>(() => undefined);
  readonly barGenerated = output<void>();

  private readonly area = viewChild.required<ElementRef<HTMLElement>>('area');

  constructor() {
    effect((onCleanup) => {
      const value = this.value();
      const kind = this.elementType();
      const options = {
        format: this.format(),
        lineColor: this.lineColor(),
        width: this.width(),
        height: this.height(),
        displayValue: this.displayValue(),
        fontOptions: this.fontOptions(),
        font: this.font(),
        textAlign: this.textAlign(),
        textPosition: this.textPosition(),
        textMargin: this.textMargin(),
        fontSize: this.fontSize(),
        background: this.background(),
        margin: this.margin(),
        marginTop: this.marginTop(),
        marginBottom: this.marginBottom(),
        marginLeft: this.marginLeft(),
        marginRight: this.marginRight(),
        valid: this.valid(),
      };
      if (!value) return;
      let told: ReturnType<typeof setTimeout> | undefined;
      let isLatest = true;
      onCleanup(() => {
        isLatest = false;
        clearTimeout(told);
      });
      void import('jsbarcode').then(({ default: draw }) => {
        if (!isLatest) return;
        const element =
          kind === 'svg' ? document.createElementNS('http://www.w3.org/2000/svg', 'svg') : document.createElement(kind);
        draw(element, value, options);
        this.area().nativeElement.replaceChildren(element);
        told = setTimeout(() => this.barGenerated.emit(), DRAWN_DELAY);
      });
    });
  }
}
