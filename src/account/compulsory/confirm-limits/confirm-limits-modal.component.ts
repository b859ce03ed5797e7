import { Component, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import { filter, take } from 'rxjs';
import type { ConfirmLimit } from '../../../records/session.model';
import { DialogOutletService } from '../../../core/dialogs/dialog-outlet.service';
import { AuthorizationService } from '../../../session/authorization.service';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { FAILED_CONTACT_SUPPORT } from '../../../ui/forms/server-messages';
import { compulsoryAnswer } from '../compulsory-answer';
import { ConfirmLimitsService } from './confirm-limits.service';

type ConfirmForm = FormGroup<Record<string, FormControl<boolean>>>;

/** Asks the player to confirm limits that he has raised. A raised limit takes effect only after this confirmation. */
@Component({
  selector: 'confirm-limits-modal',
  imports: [ModalComponent, ReactiveFormsModule],
  templateUrl: './confirm-limits-modal.component.html',
  styleUrls: ['../../dialogs/account-dialog.css', './confirm-limits-modal.component.css'],
})
export class ConfirmLimitsModalComponent {
  private readonly confirmLimitsService = inject(ConfirmLimitsService);
  private readonly answers = compulsoryAnswer('confirm-limits-modal');
  private readonly dialogs = inject(DialogOutletService);
  private readonly modal = viewChild.required<ModalComponent>('modal');

  protected readonly limits = signal<readonly ConfirmLimit[]>([]);
  protected readonly form = signal<ConfirmForm | undefined>(undefined);
  protected readonly isSending = this.answers.isSending;

  constructor() {
    // Uses the first list of raised limits and ignores later ones, which would reset the player's ticks.
    inject(AuthorizationService)
      .confirmLimits.pipe(
        filter((limits) => !!limits?.length),
        take(1),
        takeUntilDestroyed(),
      )
      .subscribe((limits = []) => {
        this.limits.set(limits);
        this.form.set(
          new FormGroup(Object.fromEntries(limits.map(({ pk }) => [pk, new FormControl(true, { nonNullable: true })]))),
        );
      });
  }

  async onSubmit(form: ConfirmForm): Promise<void> {
    if (this.isSending()) return;
    this.modal().clearMessages();
    const answers = Object.entries(form.getRawValue());
    const idsOf = (wanted: boolean) => answers.filter(([, isWanted]) => isWanted === wanted).map(([pk]) => pk);
    const result = await this.answers.send(this.confirmLimitsService.confirmLimits(idsOf(true), idsOf(false)));
    if (result?.state === 'done') void this.dialogs.close('confirm-limits-modal');
    else if (result)
      this.modal().errorMessage.set(result.state === 'unknown' ? result.message : FAILED_CONTACT_SUPPORT);
  }
}
