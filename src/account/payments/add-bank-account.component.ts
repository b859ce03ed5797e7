import { Component, computed, inject, output, signal, viewChild } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormControl, FormRecord, ReactiveFormsModule } from '@angular/forms';
import { MatCheckbox } from '@angular/material/checkbox';
import { MatOption, MatSelect } from '@angular/material/select';
import { tap } from 'rxjs';
import { TapShieldService } from '../../core/page/tap-shield.service';
import { outcomeNow } from '../../core/requests/command';
import { reading } from '../../core/requests/loaded';
import type { PaymentField } from '../../records/payments.model';
import { ModalComponent } from '../../ui/dialogs/modal.component';
import { FieldMessageComponent } from '../../ui/forms/field-message.component';
import { OPERATION_FAILED, SERVER_SIDE, showServerMessages } from '../../ui/forms/server-messages';
import { LoadingStateComponent } from '../../ui/views/loading-state.component';
import { PaymentService } from './payment.service';

const UNKNOWN = 'Nie wiemy, czy konto zostało dodane. Zanim spróbujesz ponownie, sprawdź listę kont przy wypłacie.';
const OWNERSHIP = 'iban_account_number_confirm';

/** Adds a bank account by a form that the payment service describes. */
@Component({
  selector: 'add-bank-account',
  imports: [
    FieldMessageComponent,
    LoadingStateComponent,
    MatCheckbox,
    MatOption,
    MatSelect,
    ModalComponent,
    ReactiveFormsModule,
  ],
  templateUrl: './add-bank-account.component.html',
  styleUrl: './payment-form.css',
})
export class AddBankAccountComponent {
  readonly added = output<void>();

  private readonly paymentService = inject(PaymentService);
  private readonly tapShield = inject(TapShieldService);
  private readonly modal = viewChild.required(ModalComponent);

  protected readonly ownership = OWNERSHIP;
  protected readonly form = new FormRecord<FormControl<string | number | boolean>>({});
  private readonly formChange = toSignal(this.form.events);
  protected readonly details = reading({
    read: () =>
      this.paymentService.getBankAccountFields().pipe(
        tap(({ fields }) => {
          // Refused by this name where the box isn't ticked.
          this.form.addControl('confirm_ownership', new FormControl('', { nonNullable: true }));
          for (const { name } of fields) this.form.addControl(name, new FormControl('', { nonNullable: true }));
        }),
      ),
  });
  protected readonly isSending = signal(false);
  protected readonly isSubmitted = signal(false);
  private readonly visibleFields = computed(() => {
    this.formChange();
    const country = this.details.value()?.fields.find(({ name }) => name === 'country');
    const value = this.form.get('country')?.value as string | undefined;
    return country?.choices?.find((choice) => choice.value === value)?.visible_fields;
  });

  protected checkVisibility(name: string): boolean {
    return this.visibleFields()?.includes(name) ?? true;
  }

  protected isAlerted(name: string): boolean {
    this.formChange();
    return !!this.form.get([name])?.hasError(SERVER_SIDE);
  }

  protected isOwnershipMissing(): boolean {
    this.formChange();
    return this.isSubmitted() && (this.form.get(OWNERSHIP)?.value !== true || this.isAlerted('confirm_ownership'));
  }

  protected placeholderOf({ tooltip, label }: PaymentField): string {
    return tooltip || label || '';
  }

  protected onSubmit(): void {
    this.isSubmitted.set(true);
    const ownership = this.form.get(OWNERSHIP);
    if (this.isSending() || (ownership && ownership.value !== true)) return;
    this.isSending.set(true);
    this.modal().clearMessages();
    this.paymentService
      .postBankAccount({ ...this.form.getRawValue(), confirm_ownership: 1 })
      .pipe(outcomeNow({ isDone: (_body): _body is unknown => true }))
      .subscribe((result) => {
        this.isSending.set(false);
        this.tapShield.raise();
        if (result.state === 'done') {
          this.added.emit();
          void this.modal().close();
          return;
        }
        this.modal().errorMessage.set(result.state === 'unknown' ? UNKNOWN : this.showRefusal(result.refusal));
      });
  }

  /** Gives what no visible field shows. */
  private showRefusal(refusal: object): string {
    const { rest } = showServerMessages(this.form, refusal);
    const alerted = Object.keys(this.form.controls).filter((name) => this.isAlerted(name));
    const unseen = alerted.filter((name) => !this.checkVisibility(name) && name !== 'confirm_ownership');
    const texts = [rest, ...unseen.map((name) => this.form.get([name])?.getError(SERVER_SIDE) as string)];
    return texts.filter(Boolean).join(' ') || (alerted.length ? '' : OPERATION_FAILED);
  }
}
