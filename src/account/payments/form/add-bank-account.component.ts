import { Component, computed, inject, output, signal, viewChild } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormControl, FormRecord, ReactiveFormsModule } from '@angular/forms';
import { MatCheckbox } from '@angular/material/checkbox';
import { MatOption, MatSelect } from '@angular/material/select';
import { tap } from 'rxjs';
import { reading } from '../../../core/requests/loaded';
import type { PaymentField } from '../../../records/payments.model';
import { commands, unknownOutcomeMessage } from '../../../session/commands';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { FieldMessageComponent } from '../../../ui/forms/field-message.component';
import { OPERATION_FAILED, SERVER_SIDE, serverMessage, showServerMessages } from '../../../ui/forms/server-messages';
import { LoadingStateComponent } from '../../../ui/views/loading-state.component';
import { PaymentService } from '../payment.service';
import { typedTexts } from './payment-body';

const UNKNOWN = unknownOutcomeMessage('Zanim spróbujesz ponownie, sprawdź listę kont przy wypłacie.');
const ADDED = 'Konto bankowe zostało dodane.';
const OWNERSHIP = 'iban_account_number_confirm';

/** Adds a bank account. The payment service describes the fields of the form. */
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
  private readonly modal = viewChild.required(ModalComponent);

  protected readonly ownership = OWNERSHIP;
  protected readonly form = new FormRecord<FormControl<string | number | boolean>>({});
  private readonly formChange = toSignal(this.form.events);
  protected readonly details = reading({
    read: () =>
      this.paymentService.getBankAccountFields().pipe(
        tap(({ fields }) => {
          // The server reports an unticked ownership checkbox under this name, so this control receives the message.
          this.form.addControl('confirm_ownership', new FormControl('', { nonNullable: true }));
          for (const { name } of fields) this.form.addControl(name, new FormControl('', { nonNullable: true }));
        }),
      ),
    explain: serverMessage,
  });
  private readonly commands = commands(() => this.modal().visible());
  protected readonly isSending = this.commands.isSending;
  protected readonly isSubmitted = signal(false);
  private readonly visibleFields = computed(() => {
    this.formChange();
    const country = this.details.value()?.fields.find(({ name }) => name === 'country');
    const value = this.form.get('country')?.value as string | undefined;
    return country?.choices?.find((choice) => choice.value === value)?.visible_fields;
  });

  protected checkVisibility(name: string): boolean {
    // The country and the ownership checkbox are always visible, because they are required.
    if (name === 'country' || name === OWNERSHIP) return true;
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

  protected async onSubmit(): Promise<void> {
    this.isSubmitted.set(true);
    const ownership = this.form.get(OWNERSHIP);
    if (ownership && ownership.value !== true) return;
    this.modal().clearMessages();
    const account = this.paymentService.postBankAccount({
      ...typedTexts(this.form.getRawValue()),
      confirm_ownership: 1,
    });
    const result = await this.commands.send(account, {
      unknown: UNKNOWN,
      onSuccess: () => this.added.emit(),
      notice: (result) => (result.state === 'done' ? ADDED : result.message),
    });
    if (result?.state === 'done') void this.modal().close();
    else if (result)
      this.modal().errorMessage.set(result.state === 'unknown' ? UNKNOWN : this.showRefusal(result.refusal));
  }

  /** Shows the server's messages at their fields. Returns the messages that no visible field shows. */
  private showRefusal(refusal: object): string {
    const { rest } = showServerMessages(this.form, refusal);
    const alerted = Object.keys(this.form.controls).filter((name) => this.isAlerted(name));
    const unseen = alerted.filter((name) => !this.checkVisibility(name) && name !== 'confirm_ownership');
    const texts = [rest, ...unseen.map((name) => this.form.get([name])?.getError(SERVER_SIDE) as string)];
    return texts.filter(Boolean).join(' ') || (alerted.length ? '' : OPERATION_FAILED);
  }
}
