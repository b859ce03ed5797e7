import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { FormControl, FormGroup } from '@angular/forms';
import { RouterLink } from '@angular/router';
import { tap } from 'rxjs';
import { requireFields } from '../../../core/requests/require-fields';
import { reading } from '../../../core/requests/loaded';
import { TimeBlocksType } from '../../../records/time-block.model';
import { AuthorizationService } from '../../../session/authorization.service';
import { commands } from '../../../session/commands';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { RegistrationFiveStepsCustomRadioComponent } from '../../../ui/forms/custom-radio.component';
import { LoadingStateComponent } from '../../../ui/views/loading-state.component';
import { ResponsibleGamingToolsService } from '../../responsible-gaming-tools/responsible-gaming-tools.service';
import { TableLimitsFormComponent } from '../../responsible-gaming-tools/table-limits-form.component';
import { FeedbackModalComponent } from '../../dialogs/feedback-modal.component';
import { TimeBlock } from '../time-block';

const KINDS = [
  { type: TimeBlocksType.shortBreak, name: 'Krótka Przerwa' },
  { type: TimeBlocksType.selfExclusion, name: 'Samowykluczenie' },
];

@Component({
  selector: 'responsible-gaming',
  imports: [
    FeedbackModalComponent,
    LoadingStateComponent,
    ModalComponent,
    RegistrationFiveStepsCustomRadioComponent,
    RouterLink,
    TableLimitsFormComponent,
  ],
  templateUrl: './responsible-gaming.component.html',
  styleUrls: ['../../pages/page.css', '../../dialogs/question.css'],
})
export class ResponsibleGamingComponent {
  private readonly responsibleGamingToolsService = inject(ResponsibleGamingToolsService);
  private readonly authorizationService = inject(AuthorizationService);
  private readonly timeBlock = inject(TimeBlock);
  private readonly feedback = viewChild.required(FeedbackModalComponent);
  private readonly confirmModal = viewChild.required<ModalComponent>('confirmModal');
  private readonly tableLimitsForm = viewChild.required(TableLimitsFormComponent);
  protected readonly changes = commands();
  protected readonly kinds = TimeBlocksType;

  /** The open tab: a kind of break from betting, or null for the tab with the limits. */
  protected readonly mobileActiveTab = signal<TimeBlocksType | null>(null);
  protected readonly hasParallelLimits = reading({
    read: () =>
      this.responsibleGamingToolsService
        .getParallelLimits()
        .pipe(tap((isParallel) => isParallel && this.tableLimitsForm().reload())),
  });
  protected readonly timeBlocks = reading({
    read: () => this.responsibleGamingToolsService.getTimeBlock().pipe(requireFields('block_periods')),
  });
  protected readonly timeBlocksFormData = computed(() => {
    const periods = this.timeBlocks.value()?.block_periods;
    return KINDS.flatMap(({ type, name }) => {
      const options = (periods?.[type] ?? []).map((period) => ({ id: period.key, name: period.name }));
      const [first] = options;
      return first ? { type, name, options, form: new FormGroup({ [type]: new FormControl(first.id) }) } : [];
    });
  });
  /** The break or exclusion that the player still has to confirm. */
  protected readonly wanted = signal<{ name: string; key: string } | undefined>(undefined);

  protected tableLimitsSaveSuccess(): void {
    this.feedback().show({ title: 'Zmiana zakończona sukcesem', lines: ['Dane zostały pomyślnie zapisane.'] });
    this.hasParallelLimits.reload();
  }

  protected submitTimeBlock(name: string, key: unknown): void {
    this.wanted.set({ name, key: String(key) });
    this.confirmModal().show();
  }

  protected async feedbackModalConfirm(): Promise<void> {
    const { key } = this.wanted()!;
    void this.confirmModal().close();
    const result = await this.timeBlock.send(this.changes, this.responsibleGamingToolsService.setTimeBlock(key));
    // The server has blocked the player and ended his session. Logging out in the app closes this page.
    if (result?.state === 'done') this.authorizationService.handleLogout();
    else if (result) this.feedback().show({ isError: true, lines: [result.message] });
  }
}
