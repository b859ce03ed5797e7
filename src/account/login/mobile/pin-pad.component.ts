import { Component, computed, input, output } from '@angular/core';
import { TAP_PAUSE } from '../../../core/page/tap-shield.service';

const EMPTY_PIN = '_';
const COVER_PIN = '*';
const PLACES = [0, 1, 2, 3];
export const PIN_LENGTH = PLACES.length;

/** Shows the masked digits of a PIN and the buttons to enter them. Digits typed on a keyboard work, too. */
@Component({
  selector: 'pin-pad',
  template: `
    <p class="qv-unseen" role="status">Wpisano {{ length() }} z {{ marks().length }}</p>
    <div class="qv-pin" aria-hidden="true">
      @for (mark of marks(); track $index) {
        <span [class.is-set]="mark === coverPin">{{ mark }}</span>
      }
    </div>
    <ng-content />
    <div class="qv-pin-keys">
      @for (digit of digits; track digit) {
        <button type="button" class="letter" (click)="enter(digit, $event)">{{ digit }}</button>
      }
      <button type="button" class="letter" aria-label="Usuń" (click)="removed.emit()">
        <img class="qv-ico" src="img/icons/backspace.svg" alt="" />
      </button>
    </div>
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--qv-3);
    }
    /* Puts the 0 in the middle column, below the 8. */
    .letter:nth-child(10) {
      grid-column: 2;
    }
  `,
  host: { '(document:keydown)': 'onKey($event)' },
})
export class PinPadComponent {
  readonly length = input.required<number>();
  readonly entered = output<string>();
  readonly removed = output<void>();

  protected readonly digits = ['1', '2', '3', '4', '5', '6', '7', '8', '9', '0'];
  protected readonly coverPin = COVER_PIN;
  protected readonly marks = computed(() => PLACES.map((place) => (place < this.length() ? COVER_PIN : EMPTY_PIN)));
  private ignoresTapsUntil = 0;

  /** A double tap on the last digit must not start a new PIN. */
  protected enter(digit: string, { timeStamp }: Event): void {
    if (timeStamp < this.ignoresTapsUntil) return;
    if (this.length() === PIN_LENGTH - 1) this.ignoresTapsUntil = performance.now() + TAP_PAUSE;
    this.entered.emit(digit);
  }

  protected onKey(event: KeyboardEvent): void {
    if (event.ctrlKey || event.altKey || event.metaKey) return;
    if (this.digits.includes(event.key) && !event.repeat) this.enter(event.key, event);
    if (event.key === 'Backspace') this.removed.emit();
  }
}
