import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { type Observable, of } from 'rxjs';
import { environment } from '../../../environments/environment';
import { type ExtraStatements, StatementCode } from '../../../records/payments.model';
import { AuthorizationService } from '../../../session/authorization.service';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { statementDialog } from './statement-dialog';

/** Asks where the player's money comes from, before he can deposit. */
@Component({
  selector: 'income-source-modal',
  imports: [ModalComponent, ReactiveFormsModule],
  templateUrl: './income-source-modal.component.html',
  styleUrl: './statement-modal.css',
})
export class IncomeSourceModalComponent {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly modal = viewChild.required(ModalComponent);
  protected readonly dialog = statementDialog(StatementCode.IncomeSource, this.modal);

  protected readonly website = new URL(environment.gatewaysUrl.cms, document.baseURI).hostname;
  protected readonly incomeSourceForm = new FormGroup({
    income_source: new FormControl<number | null>(1, Validators.required),
  });
  protected readonly incomeSourceSelectOptions = signal<readonly { id: number; name: string }[]>([]);
  protected readonly mobileShowSelect = signal(false);
  protected readonly isMissing = signal(false);
  private readonly chosenId = toSignal(this.incomeSourceForm.controls.income_source.valueChanges, { initialValue: 1 });
  protected readonly chosenName = computed(
    () => this.incomeSourceSelectOptions().find(({ id }) => id === this.chosenId())?.name ?? '',
  );

  /**
   * Opens the dialog if the server requires the source of income. Emits false if the player closes the dialog,
   * otherwise true.
   */
  checkIncomeSource({ accept_extra_terms, additional_params = [] }: ExtraStatements): Observable<boolean> {
    if (accept_extra_terms !== StatementCode.IncomeSource || !additional_params.length) return of(true);
    const { income_source } = this.incomeSourceForm.controls;
    this.incomeSourceSelectOptions.set(additional_params);
    if (!additional_params.some(({ id }) => id === income_source.value)) income_source.setValue(null);
    return this.dialog.ask();
  }

  protected choose(id: number): void {
    this.incomeSourceForm.setValue({ income_source: id });
    this.isMissing.set(false);
    this.mobileShowSelect.set(false);
  }

  protected onClose(): void {
    this.mobileShowSelect.set(false);
    this.dialog.leave();
  }

  protected onSubmit(): void {
    this.isMissing.set(this.incomeSourceForm.invalid);
    if (this.isMissing()) return;
    void this.dialog.save(this.authorizationService.acceptIncomeSourceTerms(this.incomeSourceForm.value));
  }
}
