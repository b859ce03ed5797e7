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

/** The on-screen keyboard for all fields except the stakes in the betslip, which has its own keypad. */
@Component({
  selector: 'virtual-keyboard',
  templateUrl: './virtual-keyboard.component.html',
  styleUrl: './virtual-keyboard.component.css',
  // A tap on a key must not take the focus away from the field.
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
   * The type of keyboard that the focused field needs. Undefined for stakes in the betslip, which has its own keypad.
   */
  private readonly wantedType = computed(() => {
    const type = this.keyboard.currentKeyboardType();
    return this.keyboard.currentElement() && (type !== KeyboardType.Keypad || !this.keyboard.isTargetLocal)
      ? type
      : undefined;
  });
  /**
   * The type of keyboard that is shown. It must not change while a finger is on the screen, because the button under
   * the finger would move away.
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

  /** Index of the row that also contains Shift and the delete key. */
  protected readonly edgeRow = computed(() => this.rows().findIndex((row) => row.includes('z') || row.includes('.')));

  constructor() {
    const tapShield = inject(TapShieldService);
    let wasShown = false;
    afterRenderEffect(() => {
      // Height of the keyboard. The page and its dialogs leave this much space free at the bottom.
      const height = this.keys()?.nativeElement.offsetHeight ?? 0;
      this.root.toggleAttribute('data-keyboard', height > 0);
      this.root.style.setProperty('--qv-keyboard', `${height}px`);
      // When the keyboard closes, the buttons that it covered appear. Taps are blocked for a moment, so that nobody
      // hits them by mistake.
      if (wasShown && !height) tapShield.raise();
      wasShown = height > 0;
      if (height) this.keyboard.currentElement()?.reveal?.();
    });
  }

  protected endPress(): void {
    // Waits until the click that follows this event has been handled. The keyboard must not change before that click.
    setTimeout(() => this.isPressed.set(false));
  }

  protected labelOf(key: string): string {
    return this.keyboard.activShift() ? key.toLocaleUpperCase('pl') : key;
  }
}
