import { Component, inject, viewChild } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { type Observable, map } from 'rxjs';
import { ServerClock } from '../../../core/requests/server-clock.service';
import { withPoint } from '../../../core/money/money';
import { requireFields } from '../../../core/requests/require-fields';
import { reading } from '../../../core/requests/loaded';
import { MyLimitPeriod, MyLimitType } from '../../../records/limits.model';
import { MyLimit } from '../../../records/my-limit.model';
import { AuthorizationService } from '../../../session/authorization.service';
import { commands } from '../../../session/commands';
import { CompulsoryDialogs } from '../../../session/compulsory-dialogs.service';
import { refreshOnReturn } from '../../../session/refresh-on-return';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { type FormField, FormFieldsComponent, formOf } from '../../../ui/forms/form-fields.component';
import { RegistrationFiveStepsSelectModalComponent } from '../../../ui/forms/select-modal.component';
import { LoadingStateComponent } from '../../../ui/views/loading-state.component';
import { FeedbackModalComponent } from '../../dialogs/feedback-modal.component';
import { MyLimitsItemComponent } from './my-limits-item.component';

/** Shows and changes the limits of a player whose account allows one limit of each type. */
@Component({
  selector: 'my-limits',
  imports: [
    FeedbackModalComponent,
    FormFieldsComponent,
    LoadingStateComponent,
    ModalComponent,
    MyLimitsItemComponent,
    ReactiveFormsModule,
    RegistrationFiveStepsSelectModalComponent,
  ],
  templateUrl: './my-limits.component.html',
  styleUrls: ['../../pages/page.css', '../../dialogs/question.css', '../../pages/card-rows.css'],
})
export class MyLimitsComponent {
  private readonly clock = inject(ServerClock);
  private readonly authorizationService = inject(AuthorizationService);
  private readonly compulsoryDialogs = inject(CompulsoryDialogs);
  private readonly feedback = viewChild.required(FeedbackModalComponent);
  private readonly clearModal = viewChild.required<ModalComponent>('clearModal');
  protected readonly changes = commands();
  protected readonly myLimits = reading({ read: () => this.getMyLimits() });

  protected readonly fields: FormField[] = [
    {
      kind: 'select',
      name: 'limitType',
      label: 'Rodzaj limitu',
      title: 'Rodzaj limitu',
      value: MyLimitType.DEPOSIT,
      options: [
        { id: MyLimitType.DEPOSIT, name: 'Depozyt (w walucie konta)' },
        { id: MyLimitType.WAGER, name: 'Obrót (w walucie konta)' },
        { id: MyLimitType.LOST, name: 'Przegrana (w walucie konta)' },
        { id: MyLimitType.GAME_SESSION_TIME, name: 'Czas gry (w minutach)' },
      ],
    },
    {
      kind: 'select',
      name: 'limitPeriod',
      label: 'Okres limitu',
      title: 'Okres limitu',
      value: MyLimitPeriod.DAY,
      options: [
        { id: MyLimitPeriod.DAY, name: 'Dzień' },
        { id: MyLimitPeriod.WEEK, name: 'Tydzień' },
        { id: MyLimitPeriod.MONTH, name: 'Miesiąc' },
      ],
    },
    { name: 'limitValue', label: 'Kwota', placeholder: 'Podaj kwotę', inputMode: 'decimal', isOptional: true },
  ];
  protected readonly form = formOf(this.fields);

  constructor() {
    refreshOnReturn(() => this.myLimits.reload());
  }

  onSubmit(): void {
    const { limitType, limitPeriod, limitValue } = this.form.getRawValue() as Record<string, string>;
    const amount = withPoint(limitValue!);
    const isTime = limitType === MyLimitType.GAME_SESSION_TIME;
    if (isTime && limitPeriod !== MyLimitPeriod.DAY) this.fail('Game session limit accepts only day period');
    else if (!(Number(amount) > 0)) this.fail('Provide correct amount');
    else void this.setMyLimit(limitType!, limitPeriod!, amount);
  }

  protected clear({ type, resetDate }: MyLimit): void {
    if (this.changes.isSending()) return;
    if (resetDate && Date.parse(resetDate) > this.clock.now()) this.clearModal().show();
    void this.setMyLimit(type, '', 0);
  }

  private async setMyLimit(type: string, period: string, value: string | number): Promise<void> {
    const result = await this.changes.send(this.authorizationService.setMyLimit(type, period, value), {
      checkOutcome: () => this.getMyLimits().pipe(map((limits) => holds(limits, type, period, Number(value)))),
      onResult: ({ state }) => {
        if (state === 'done' && Number(value) > 0) this.compulsoryDialogs.markAnswered('responsible-gaming-set-limits');
      },
    });
    if (!result) return;
    this.myLimits.reload();
    if (result.state === 'done') this.feedback().show({ lines: ['success'] });
    else this.fail(result.message);
  }

  private fail(message: string): void {
    this.feedback().show({ isError: true, lines: [message] });
  }

  private getMyLimits(): Observable<MyLimit[]> {
    return this.authorizationService.getMyLimits().pipe(requireFields('has_parallel_limits'), map(MyLimit.listOf));
  }
}

/** Whether a limit with this type, period and value is in force or will take effect later. */
function holds(limits: readonly MyLimit[], type: string, period: string, value: number): boolean {
  const row = limits.find((one) => one.type === type);
  const isIt = (limit: MyLimit['limit'], itsPeriod: MyLimitPeriod | null) =>
    Number(limit) === value && (!itsPeriod || !period || itsPeriod === period);
  if (!row) return false;
  return isIt(row.limit, row.period) || (row.futureLimit !== null && isIt(row.futureLimit, row.futurePeriod));
}
