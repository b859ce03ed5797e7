/*
 * Holds the address tab's form and the rule that writes its postal code. The fields are built once
 * with the tab, from the countries loaded by then, and serve both the form and the template. The
 * postal code field hands its text to withHyphen, while opening, sending and going back are left
 * to the base class.
 */
import { Component } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { type FormField, FormFieldsComponent, formOf } from '../../../../ui/forms/form-fields.component';
import { textField } from '../../registration.fields';
import { registrationFiveStepsTabs } from '../registration-five-steps.service';
import { RegistrationFiveStepsInputsBase } from './registration-five-steps-inputs-base';
import { StepButtonsComponent } from './step-buttons.component';

@Component({
  selector: 'registration-five-steps-inputs-address',
  imports: [ReactiveFormsModule, FormFieldsComponent, StepButtonsComponent],
  template: `
    <form [formGroup]="registrationForm" (ngSubmit)="onSubmit()">
      <form-fields [form]="registrationForm" [fields]="fields" />
      <step-buttons (back)="goBack()" />
    </form>
  `,
  styleUrl: './tab.css',
})
export class RegistrationFiveStepsInputsAddressComponent extends RegistrationFiveStepsInputsBase {
  readonly tab = registrationFiveStepsTabs.Address;
  protected readonly fields: FormField[] = [
    textField('address_1', 'Adres', { autocomplete: 'street-address' }),
    textField('postal_code', 'Kod pocztowy', {
      pattern: /^\d{0,2}(-\d{0,3})?$/,
      tidy: withHyphen,
      placeholder: 'XX-XXX',
      inputMode: 'tel',
    }),
    textField('city', 'Miasto'),
    {
      kind: 'select',
      name: 'country',
      label: 'Kraj',
      title: 'Wybierz kraj',
      value: 'PL',
      options: this.state.initialOptions().countries ?? [],
    },
  ];
  /**
   * Needs the fields above it to be set already, because initializers run in order.
   */
  readonly registrationForm = formOf(this.fields);

  constructor() {
    super();
    // Only residents of Poland can open an account. The country is shown, but it can't be changed and isn't sent.
    this.registrationForm.controls['country']!.disable();
  }
}

/** Adds the hyphen to a postal code while the player is typing, unless he has just deleted it. */
export function withHyphen(text: string, before: string): string {
  // Spaces go first, so a pasted "12 345" becomes "12345" and then "12-345".
  const code = text.replace(/\s/g, '');
  // Two characters that don't follow exactly one mean that the hyphen was deleted: "12-" to "12"
  // stays "12", but "1" to "12" gives "12-". A pasted "12" also stays bare, and the next digit
  // makes it "12-3".
  const isDeleted = code.length === 2 && before.length !== 1;
  return isDeleted ? code : code.replace(/^(\d\d)(\d{0,3})$/, '$1-$2');
}
