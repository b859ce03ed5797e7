import { DecimalPipe } from '@angular/common';
import { Component, ElementRef, Injector, afterNextRender, inject, input, output, signal } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { withPoint } from '../../core/money/money';
import { MyLimitPeriod, MyLimitType } from '../../records/limits.model';
import { commands, unknownOutcomeMessage } from '../../session/commands';
import { CompulsoryDialogs } from '../../session/compulsory-dialogs.service';
import { ModalComponent } from '../../ui/dialogs/modal.component';
import { FieldMessageComponent } from '../../ui/forms/field-message.component';
import { showFirstError } from '../../ui/forms/first-error';
import { showServerMessages } from '../../ui/forms/server-messages';
import { DateTextPipe } from '../../ui/pipes/date-text.pipe';
import { TapOnceDirective } from '../../ui/views/tap-once.directive';
import { type ParallelLimitRow, ResponsibleGamingToolsService, comingLimit } from './responsible-gaming-tools.service';

const UNKNOWN = unknownOutcomeMessage('Sprawdź połączenie i zapisz limity jeszcze raz.');
const REFUSED = 'Limity nie zostały zapisane. Sprawdź podane wartości i spróbuj ponownie.';

type LimitsForm = FormGroup<Record<string, FormControl<number | string>>>;

/**
 * Shows and changes the player's daily, weekly and monthly limits. The parent component has to call `getParallelLimits`
 * first and then `reload`.
 */
@Component({
  selector: 'table-limits-form',
  imports: [DateTextPipe, DecimalPipe, FieldMessageComponent, ModalComponent, ReactiveFormsModule, TapOnceDirective],
  templateUrl: './table-limits-form.component.html',
  styleUrls: ['../pages/card-rows.css', './table-limits-form.component.css'],
})
export class TableLimitsFormComponent {
  private readonly responsibleGamblingService = inject(ResponsibleGamingToolsService);
  private readonly compulsoryDialogs = inject(CompulsoryDialogs);
  private readonly element: HTMLElement = inject(ElementRef).nativeElement;
  private readonly injector = inject(Injector);

  /** Whether to show just the fields for new limits, without the current limits. */
  readonly shortVersion = input(false);
  readonly saveLimitSuccess = output<void>();

  protected readonly limitsForm = signal<LimitsForm>(new FormGroup({}));
  protected readonly groupedLimitsFormByType = signal<{ name: string; limits: ParallelLimitRow[] }[]>([]);
  protected readonly singleError = signal('');
  protected readonly limitsEditMode = signal(false);
  private readonly commands = commands();
  protected readonly isSending = this.commands.isSending;

  protected readonly typeLabels: Partial<Record<string, string>> = {
    [MyLimitType.DEPOSIT]: 'Wpłata',
    [MyLimitType.WAGER]: 'Obrót',
    [MyLimitType.LOST]: 'Przegrana',
    [MyLimitType.GAME_SESSION_TIME]: 'Czas Gry  (godziny)',
  };
  protected readonly periodLabels: Partial<Record<string, string>> = {
    [MyLimitPeriod.DAY]: 'Dzienny',
    [MyLimitPeriod.WEEK]: 'Tygodniowy',
    [MyLimitPeriod.MONTH]: 'Miesięczny',
  };

  /** Rebuilds the form from the limits that were loaded last. */
  reload(): void {
    const rows = this.responsibleGamblingService.parallelLimitsData();
    this.singleError.set('');
    this.limitsForm.set(new FormGroup(Object.fromEntries(rows.map((row) => [row.name, controlOf(row)]))));
    this.groupedLimitsFormByType.set(
      this.responsibleGamblingService
        .parallellLimitsTypes()
        .map((name) => ({ name, limits: rows.filter(({ type }) => type === name) })),
    );
  }

  async onSubmitForm(): Promise<void> {
    if (this.isSending()) return;
    const form = this.limitsForm();
    // `getRawValue` also returns the values of disabled fields.
    const typed = Object.entries(form.getRawValue());
    // Converts only text that the player has typed. In an untouched number, such as 1.667 hours, the decimal point
    // could be mistaken for a thousands separator.
    const values = Object.fromEntries(
      typed.map(([name, value]) => [name, typeof value === 'string' ? withPoint(value) : value]),
    );
    form.disable();
    this.singleError.set('');
    const result = await this.commands.send(this.responsibleGamblingService.setLimits(values), {
      checkOutcome: () => this.responsibleGamblingService.areSet(values),
      onResult: ({ state }) => {
        if (state === 'done') this.compulsoryDialogs.markAnswered('responsible-gaming-set-limits');
      },
      unknown: UNKNOWN,
    });
    form.enable();
    if (result?.state === 'done') {
      this.limitsEditMode.set(false);
      this.saveLimitSuccess.emit();
    } else if (result?.state === 'refused') this.showRefusal(form, result.refusal);
    else if (result) this.singleError.set(result.message);
  }

  private showRefusal(form: LimitsForm, refusal: object): void {
    const { whole } = showServerMessages(form, refusal, { choose: (texts) => texts.at(-1) });
    const isExplained = Object.values(form.controls).some((control) => control.hasError('serverSide'));
    this.singleError.set(whole ?? (isExplained ? '' : REFUSED));
    // On a phone, the refused row may be far above the button.
    if (isExplained) afterNextRender(() => showFirstError(this.element), { injector: this.injector });
  }
}

/**
 * The field shows the limit that the player chose last, even if that limit isn't in force yet. If his limit is going to
 * be removed, the field shows 0. If he has no limit, the field shows the operator's suggestion.
 */
const controlOf = (row: ParallelLimitRow) =>
  new FormControl<number | string>(comingLimit(row) || (!row.future_valid_from && row.defaultValue) || 0, {
    nonNullable: true,
    validators: Validators.required,
  });
