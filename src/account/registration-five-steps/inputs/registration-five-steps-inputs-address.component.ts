/*
 * Draws the address tab and holds its form. One list of fields feeds both the form and the
 * template, and it is built once with the tab, from the countries loaded by then. The constructor
 * locks the country and watches the postal code to put in its hyphen.
 */
import { Component } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ReactiveFormsModule } from '@angular/forms';
import { type FormField, FormFieldsComponent, formOf } from '../../../ui/forms/form-fields.component';
import { registrationFiveStepsTabs } from '../registration-five-steps.service';
import { RegistrationFiveStepsInputsBase } from './registration-five-steps-inputs-base';
import { TabKeysComponent } from './tab-keys.component';

@Component({
  selector: 'registration-five-steps-inputs-address',
  imports: [ReactiveFormsModule, FormFieldsComponent, TabKeysComponent],
  template: `
    <form [formGroup]="registrationForm" (ngSubmit)="onSubmit()">
      <form-fields [form]="registrationForm" [fields]="fields" />
      <tab-keys (back)="goBack()" />
    </form>
  `,
  styleUrl: './tab.css',
})
export class RegistrationFiveStepsInputsAddressComponent extends RegistrationFiveStepsInputsBase {
  readonly tab = registrationFiveStepsTabs.Address;
  protected readonly fields: FormField[] = [
    { name: 'address_1', label: 'Adres', autocomplete: 'street-address', autocapitalize: 'words' },
    {
      name: 'postal_code',
      label: 'Kod pocztowy',
      pattern: /^[0-9]{0,2}(-[0-9]{0,3})*$/,
      placeholder: 'XX-XXX',
      autocomplete: 'postal-code',
      inputMode: 'tel',
    },
    { name: 'city', label: 'Miasto', autocomplete: 'address-level2', autocapitalize: 'words' },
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
   * Has to stand below the fields: initializers run from top to bottom, and the form would
   * otherwise be built from undefined.
   */
  readonly registrationForm = formOf(this.fields);

  constructor() {
    super();
    const { country, postal_code: postalCode } = this.registrationForm.controls;
    // Accounts are for residents: the country is shown, never chosen and never sent.
    country!.disable();
    let lengthBefore = 0;
    postalCode!.valueChanges.pipe(takeUntilDestroyed()).subscribe((code: string) => {
      // The hyphen is due when a second digit follows the first: from "1" to "12" gives "12-".
      // Deleting the hyphen goes from length 3 to "12", so it stays deleted.
      const isHyphenDue = lengthBefore === 1 && /^\d\d$/.test(code);
      // Must come before setValue, which emits again at once: that inner run finds 2 here, adds
      // nothing to "12-" and leaves 3.
      lengthBefore = code.length;
      if (isHyphenDue) postalCode!.setValue(`${code}-`);
    });
  }
}
