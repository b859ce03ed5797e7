/*
 * Collects the type of the identity document and pictures of its sides. Type and nationality
 * together decide whether the back is asked for, and that one answer both shows the field and
 * enables its control. Pictures go into the shared state as soon as they are picked, because the
 * base class leaves them out of the values that it submits.
 */
import { Component, computed, effect } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { ReactiveFormsModule } from '@angular/forms';
import { RegistrationDocuments } from '../../../../records/account.enums';
import { RegistrationNationality } from '../../../../records/registration.model';
import { type FormField, FormFieldsComponent, formOf } from '../../../../ui/forms/form-fields.component';
import { documentSides, registrationFiveStepsTabs } from '../registration-five-steps.service';
import { RegistrationFiveStepsInputsBase } from './registration-five-steps-inputs-base';
import { StepButtonsComponent } from './step-buttons.component';

/**
 * Relies on the front coming first in documentSides.
 */
const [FRONT, BACK] = documentSides;
const FIELDS: FormField[] = [
  {
    kind: 'select',
    name: 'proof_of_identity_type',
    label: 'Typ dokumentu',
    title: 'Typ dokumentu',
    value: RegistrationDocuments.passport,
    options: [
      { id: RegistrationDocuments.passport, name: 'Paszport' },
      { id: RegistrationDocuments.nationalId, name: 'Dokument tożsamości' },
    ],
  },
  { kind: 'file', name: FRONT, label: 'Przednia strona dokumentu' },
  { kind: 'file', name: BACK, label: 'Tylna strona dokumentu' },
];

@Component({
  selector: 'registration-five-steps-inputs-documents',
  imports: [ReactiveFormsModule, FormFieldsComponent, StepButtonsComponent],
  template: `
    <form [formGroup]="registrationForm" (ngSubmit)="onSubmit()">
      <form-fields [form]="registrationForm" [fields]="fields()" />
      <step-buttons (back)="goBack()" />
    </form>
  `,
  styleUrl: './tab.css',
})
export class RegistrationFiveStepsInputsDocumentsComponent extends RegistrationFiveStepsInputsBase {
  readonly tab = registrationFiveStepsTabs.Documents;
  readonly registrationForm = formOf(FIELDS);

  private readonly controls = this.registrationForm.controls;
  /**
   * Stays undefined until the control emits, since valueChanges doesn't report the starting value.
   * That start is a passport, which needs no back, so hasBack is right from the beginning.
   */
  private readonly kind = toSignal(this.controls['proof_of_identity_type']!.valueChanges);
  /** Whether a picture of the document's back is needed. Only Polish identity cards need one. */
  private readonly hasBack = computed(
    () =>
      this.kind() === RegistrationDocuments.nationalId &&
      this.state.registrationData()['nationality'] === RegistrationNationality.polish,
  );
  protected readonly fields = computed(() => FIELDS.filter(({ name }) => name !== BACK || this.hasBack()));

  constructor() {
    super();
    // Hiding the field isn't enough: an enabled but hidden control could still make the form
    // invalid with nothing on screen to correct.
    effect(() => {
      if (this.hasBack()) this.controls[BACK]!.enable();
      else this.controls[BACK]!.disable();
    });
    for (const name of documentSides)
      this.controls[name]!.valueChanges.pipe(takeUntilDestroyed()).subscribe((file: File | null) => {
        // Enabling and disabling a control emits its value too, and an unchanged picture is
        // skipped here. A side that was never picked counts as null, so it gets no entry, while
        // removing a stored picture replaces it with null.
        if (file !== (this.state.files.get(name) ?? null)) this.state.files.set(name, file);
      });
  }
}
