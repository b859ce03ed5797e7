import {
  Component,
  DOCUMENT,
  type ElementRef,
  afterRenderEffect,
  computed,
  inject,
  linkedSignal,
  signal,
  viewChild,
} from '@angular/core';
import { TapShieldService } from '../../core/page/tap-shield.service';
import { KeyboardType, VirtualKeyboardService } from './virtual-keyboard.service';

const DIGITS = '1234567890';
const LETTERS = [DIGITS, 'qwertyuiop', 'asdfghjkl', 'zxcvbnm', 'ąćęłńóśźż'].map((row) => [...row]);
const SIGNS = [DIGITS, '@#$%&*-+=_', '.,:;!?/\\\'"', '()[]{}<>|~`^'].map((row) => [...row]);
const PIN = ['123', '456', '789'].map((row) => [...row]);
const QUICK_AMOUNTS = ['10.00', '20.00', '50.00', '100.00'];

/** The on-screen keyboard: letters, signs and digits for all fields but the betslip's stakes, which have a keypad. */
@Component({
  selector: 'virtual-keyboard',
  templateUrl: './virtual-keyboard.component.html',
  styleUrl: './virtual-keyboard.component.css',
  // A key must not take the focus, and with it the cursor, from the field.
  host: {
    '(pointerdown)': '$event.preventDefault()',
    '(mousedown)': '$event.preventDefault()',
    '(document:pointerdown)': 'isPressed.set(true)',
    '(document:pointerup)': 'endPress()',
    '(document:pointercancel)': 'endPress()',
  },
})
export class VirtualKeyboardComponent {
  protected readonly keyboard = inject(VirtualKeyboardService);
  private readonly root = inject(DOCUMENT).documentElement;
  private readonly keys = viewChild<ElementRef<HTMLElement>>('keys');

  protected readonly KeyboardType = KeyboardType;
  protected readonly quickAmounts = QUICK_AMOUNTS;
  protected readonly isPressed = signal(false);
  /**
   * The keyboard that the field in use asks for. A keypad counts only for a field in a framed page, as the betslip
   * shows its own.
   */
  private readonly wantedType = computed(() => {
    const type = this.keyboard.currentKeyboardType();
    return this.keyboard.currentElement() && (type !== KeyboardType.Keypad || !this.keyboard.isTargetLocal)
      ? type
      : undefined;
  });
  /**
   * The keyboard that is shown. It changes only when no finger is down: a press moves the focus as it begins, and what
   * lies under the finger must stay there until the press has become a tap.
   */
  protected readonly type = linkedSignal<{ type?: KeyboardType; isPressed: boolean }, KeyboardType | undefined>({
    source: () => ({ type: this.wantedType(), isPressed: this.isPressed() }),
    computation: ({ type, isPressed }, before) => (isPressed && before ? before.value : type),
  });
  protected readonly isText = computed(
    () => this.type() === KeyboardType.Alpha || this.type() === KeyboardType.Numeric,
  );
  protected readonly rows = computed(() =>
    this.type() === KeyboardType.Alpha ? LETTERS : this.type() === KeyboardType.Numeric ? SIGNS : PIN,
  );

  /** The row of keys that also has Shift and the delete key. */
  protected readonly edgeRow = computed(() => this.rows().findIndex((row) => row.includes('z') || row.includes('.')));

  constructor() {
    const tapShield = inject(TapShieldService);
    let wasShown = false;
    afterRenderEffect(() => {
      // The page and its dialogs leave this height free for the keyboard.
      const height = this.keys()?.nativeElement.offsetHeight ?? 0;
      this.root.toggleAttribute('data-keyboard', height > 0);
      this.root.style.setProperty('--qv-keyboard', `${height}px`);
      // When the keyboard closes, the buttons below it become visible and take no taps for a moment. A keyboard that
      // opens can be typed on at once.
      if (wasShown && !height) tapShield.raise();
      wasShown = height > 0;
      if (height) this.keyboard.currentElement()?.reveal?.();
    });
  }

  protected endPress(): void {
    // The click that belongs to this press comes right after.
    setTimeout(() => this.isPressed.set(false));
  }

  protected labelOf(key: string): string {
    return this.keyboard.activShift() ? key.toLocaleUpperCase('pl') : key;
  }
}
