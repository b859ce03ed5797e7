import { Component, DOCUMENT, DestroyRef, ElementRef, afterRenderEffect, computed, inject } from '@angular/core';
import { MobileGuardService } from '../../../../core/device/mobile-guard.service';
import { BetslipErrorsListComponent } from '../../errors/betslip-errors-list.component';
import { StakePipe } from '../../../../ui/pipes/stake.pipe';
import { TapShieldService } from '../../../../core/page/tap-shield.service';
import { VirtualKeyboardService } from '../../../../ui/virtual-keyboard/virtual-keyboard.service';
import { FigureComponent } from '../../../../ui/views/figure.component';
import { BetslipSettingsService } from '../../services/money/betslip-settings.service';
import { TypeSystemService } from '../../services/types/type-system.service';
import { TypeService } from '../../services/types/type.service';
import { BetsService } from '../../services/bets/bets.service';
import { KeypadWarningsComponent } from '../../errors/keypad-warnings.component';
import { NO_WARNINGS, type SummaryWarnings, StakeWarningsService } from '../../errors/stake-warnings.service';
import { onBack } from '../placing/on-back';
import { pastedAmount } from './pasted-amount';
import { VirtualKeyboardInputComponent } from './virtual-keyboard-input.component';

const QUICK_AMOUNTS = [10, 20, 50, 100] as const;
/** Selector for elements with their own text input. Text that is typed or pasted there must not change the stake. */
const OTHER_ENTRIES = 'input, textarea, [role=dialog]';

@Component({
  selector: 'keypad',
  imports: [BetslipErrorsListComponent, FigureComponent, KeypadWarningsComponent, StakePipe],
  templateUrl: './keypad.component.html',
  styleUrl: './keypad.component.css',
  host: {
    class: 'keypad',
    role: 'group',
    'aria-label': 'Stawka',
    '(document:keydown)': 'onKey($event)',
    '(document:paste)': 'onPaste($event)',
  },
})
export class KeypadComponent {
  protected readonly keyboard = inject(VirtualKeyboardService);
  private readonly document = inject(DOCUMENT);
  private readonly settingsService = inject(BetslipSettingsService);
  private readonly typeService = inject(TypeService);
  private readonly bets = inject(BetsService);
  private readonly system = inject(TypeSystemService);
  private readonly stakeWarnings = inject(StakeWarningsService);

  protected readonly quickAmounts = QUICK_AMOUNTS;
  protected readonly currency = computed(() => this.settingsService.getCurrency() ?? '');
  protected readonly possibleWin = computed(() => this.typeService.activeMoney().possMaxWinnings());
  protected readonly field = computed(() => {
    const element = this.keyboard.currentElement();
    return element instanceof VirtualKeyboardInputComponent ? element : undefined;
  });
  protected readonly value = computed(() => {
    const text = this.field()?.text() ?? '';
    const amount = parseFloat(text);
    return Number.isFinite(amount) ? `${amount} ${this.currency()}` : text;
  });

  protected readonly warnings = computed<SummaryWarnings>(() => {
    const field = this.field();
    const bet = this.bets.findBet(field?.selectionId() ?? 0);
    const system = this.system.systems()[field?.systemIndex() ?? -1];
    if (bet) return { ...this.stakeWarnings.ofBet(bet), isMulti: false };
    if (system) return { ...this.stakeWarnings.ofSystem(system), isMulti: false };
    return field ? this.stakeWarnings.ofSummary() : { ...NO_WARNINGS, isMulti: false };
  });

  constructor() {
    // The back button closes the keypad only in the phone app. On the web, this would require an extra entry in the
    // browser's history.
    if (inject(MobileGuardService).isMobileApp)
      onBack(
        () => true,
        () => this.keyboard.close(),
      );
    afterRenderEffect(() => this.reveal(this.field()));
    // A warning makes the keypad taller, so it may cover the edited field. The field is then scrolled back into view.
    const growth = new ResizeObserver(() => this.reveal(this.field()));
    growth.observe(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement);
    const tapShield = inject(TapShieldService);
    inject(DestroyRef).onDestroy(() => {
      growth.disconnect();
      // When the keypad closes, other buttons appear where "ok" was. The second tap of a double tap must not press
      // them.
      tapShield.raise();
    });
  }

  protected finish(): void {
    const field = this.field();
    this.keyboard.close();
    // The focused button "ok" disappears with the keypad, so the edited field gets the focus.
    field?.focus();
  }

  /** Lets the player type on a physical keyboard, too. */
  protected onKey(event: KeyboardEvent): void {
    const target = event.target as Element;
    const entry = this.keyboard.currentElement();
    if (!entry || event.defaultPrevented || event.ctrlKey || event.metaKey || event.altKey) return;
    if (target.closest(OTHER_ENTRIES)) return;
    const { key } = event;
    if (/^\d$/.test(key)) entry.addChar(key);
    else if (key === '.' || key === ',') entry.addChar('.');
    else if (key === 'Backspace') entry.removeLastChar();
    else if (key === 'Delete') entry.clear();
    // Enter closes the keypad only while the edited field has the focus. If a button has the focus, Enter presses that
    // button.
    else if (key === 'Enter' && !event.repeat && this.field()?.element.contains(target)) this.keyboard.close();
    else return;
    event.preventDefault();
  }

  /** The pasted amount replaces the typed one. If it were appended, the stake could become much too high. */
  protected onPaste(event: ClipboardEvent): void {
    if (this.document.activeElement?.closest(OTHER_ENTRIES)) return;
    const amount = pastedAmount(event.clipboardData?.getData('text') ?? '', this.currency());
    if (amount) this.keyboard.currentElement()?.setValue(amount);
  }

  private reveal(field?: VirtualKeyboardInputComponent): void {
    field?.element.scrollIntoView({ block: 'nearest' });
  }
}
