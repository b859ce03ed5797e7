import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { requireFields } from '../../../core/requests/require-fields';
import { reading } from '../../../core/requests/loaded';
import { operatorCompany } from '../../../environments/operator-company';
import { AuthorizationService } from '../../../session/authorization.service';
import { commands } from '../../../session/commands';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { SelectButtonComponent } from '../../../ui/forms/select-button.component';
import { RegistrationFiveStepsSelectModalComponent } from '../../../ui/forms/select-modal.component';
import { LoadingStateComponent } from '../../../ui/views/loading-state.component';
import { FeedbackModalComponent } from '../../dialogs/feedback-modal.component';
import { TimeBlock } from '../time-block';

@Component({
  selector: 'self-exclusion',
  imports: [
    FeedbackModalComponent,
    LoadingStateComponent,
    ModalComponent,
    RegistrationFiveStepsSelectModalComponent,
    SelectButtonComponent,
  ],
  templateUrl: './self-exclusion.component.html',
  styleUrls: ['../../pages/page.css', '../../dialogs/question.css', './self-exclusion.component.css'],
})
export class SelfExclusionComponent {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly timeBlock = inject(TimeBlock);
  private readonly feedback = viewChild.required(FeedbackModalComponent);
  private readonly confirmModal = viewChild.required<ModalComponent>('confirmModal');
  protected readonly changes = commands();
  protected readonly helpEmail = operatorCompany.helpEmail;

  protected readonly periods = reading({
    read: () => this.authorizationService.getSelfExclusions().pipe(requireFields('results')),
  });
  protected readonly options = computed(() =>
    (this.periods.value()?.results ?? []).map(({ key, name }) => ({ id: key, name })),
  );
  /** Key of the chosen exclusion period; empty until the player has chosen one. */
  protected readonly selfExclusionKey = signal<string | number>('');

  protected onSubmit(event: Event): void {
    event.preventDefault();
    if (this.selfExclusionKey()) this.confirmModal().show();
    else this.fail('Select value');
  }

  /**
   * After an exclusion, the server ends the session. The next session check then tells the player how long his account
   * is blocked.
   */
  protected async onConfirm(): Promise<void> {
    void this.confirmModal().close();
    const result = await this.timeBlock.send(
      this.changes,
      this.authorizationService.setSelfExclusion(String(this.selfExclusionKey())),
    );
    if (result?.state === 'done') this.feedback().show({ lines: ['success'] });
    else if (result) this.fail(result.message);
  }

  private fail(message: string): void {
    this.feedback().show({ isError: true, lines: [message] });
  }
}
