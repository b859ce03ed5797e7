import { Component, DestroyRef, ElementRef, computed, inject, input, output, signal } from '@angular/core';
import { amountText } from '../../../../core/money/money';
import type { KeyboardTarget } from '../../../../ui/virtual-keyboard/keyboard-target';
import { VirtualKeyboardService } from '../../../../ui/virtual-keyboard/virtual-keyboard.service';
import { FigureComponent } from '../../../../ui/views/figure.component';
import { BetslipSettingsService } from '../../services/money/betslip-settings.service';

/**
 * Field for a stake, or for the winnings that the player wants. It opens the app's own keypad, because the device's
 * keyboard would cover the amounts.
 */
@Component({
  selector: 'virtual-keyboard-input',
  imports: [FigureComponent],
  host: { class: 'virtual-keyboard-input' },
  template: `
    <button
      type="button"
      class="qv-stake"
      [class.is-focused]="isFocused()"
      [attr.aria-expanded]="isFocused()"
      [attr.aria-label]="title() + ' ' + text()"
      [disabled]="disabled()"
      (click)="onClick()"
    >
      <span [appFigure]="text()"></span>
    </button>
  `,
  styles: `
    :host {
      display: block;
      flex: none;
      width: 8.5rem;
    }
    /* The fixed size keeps a longer amount from moving other elements. */
    .qv-stake {
      contain: strict;
      width: 100%;
      height: var(--qv-tap);
      margin: 0;
      font-size: inherit;
    }
    .qv-stake[disabled] {
      border-color: var(--qv-line);
      background: var(--qv-fill);
    }
  `,
})
export class VirtualKeyboardInputComponent implements KeyboardTarget {
  readonly amount = input.required<number>();
  /** Shown if the amount is 0. */
  readonly placeholder = input('');
  readonly title = input.required<string>();
  readonly disabled = input(false);
  /**
   * `selectionId` or `systemIndex` says which bet or system option the stake is for. Fields in the summary have
   * neither.
   */
  readonly selectionId = input<number>();
  readonly systemIndex = input<number>();
  /** Emits the complete text after every change. */
  readonly typed = output<string>();

  private readonly keyboard = inject(VirtualKeyboardService);
  private readonly settingsService = inject(BetslipSettingsService);
  readonly element: HTMLElement = inject(ElementRef).nativeElement;
  private readonly typedText = signal<string | undefined>(undefined);
  /**
   * Whether the next digit replaces the amount, because the player hasn't typed it himself. Otherwise a 5 after "20.00"
   * would stake 20.01.
   */
  private isReplaceable = false;

  readonly isFocused = computed(() => this.typedText() !== undefined);
  readonly text = computed(() => this.typedText() ?? this.amountText());

  constructor() {
    inject(DestroyRef).onDestroy(() => {
      if (this.isFocused()) this.keyboard.hideKeyboard();
    });
  }

  onClick(): void {
    if (this.isFocused()) return;
    this.keyboard.onFocus(this);
    this.typedText.set(this.amount() > 0 ? amountText(this.amount()) : '');
    this.isReplaceable = true;
  }

  addChar(character: string): void {
    this.edit(this.isReplaceable ? character : this.text() + character);
  }
  removeLastChar(): void {
    this.edit(this.text().slice(0, -1));
  }
  clear(): void {
    this.edit('');
  }
  setValue(text: string): void {
    this.edit(text);
    this.isReplaceable = true;
  }
  close(): void {
    this.typedText.set(undefined);
  }
  focus(): void {
    this.element.querySelector('button')?.focus({ preventScroll: true });
  }

  private edit(text: string): void {
    this.isReplaceable = false;
    this.typedText.set(text);
    this.typed.emit(text);
  }

  private amountText(): string {
    const isEmpty = !(this.amount() > 0);
    return isEmpty && this.placeholder()
      ? this.placeholder()
      : `${amountText(this.amount())} ${this.settingsService.getCurrency() ?? ''}`;
  }
}
