/*
 * Asks for name, nationality and gender on the first tab, which has no way back. The nationality
 * matters beyond this tab: the additional and documents tabs look it up in the collected data to
 * choose their own fields. What is sent from here also carries the values that are the same for
 * every player.
 */
import { Component } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { RegistrationGender, RegistrationNationality } from '../../../../records/registration.model';
import { type FormField, FormFieldsComponent, formOf } from '../../../../ui/forms/form-fields.component';
import { sameForAll, selectField, textField } from '../../registration.fields';
import { registrationFiveStepsTabs } from '../registration-five-steps.service';
import { RegistrationFiveStepsInputsBase } from './registration-five-steps-inputs-base';
import { StepButtonsComponent } from './step-buttons.component';

/**
 * Nothing here depends on the server's options, so one list outside the class is enough.
 * Nationality and gender start with a choice already made, so a player who leaves them alone sends
 * Polish and male.
 */
const FIELDS: FormField[] = [
  textField('first_name', 'imię'),
  textField('last_name', 'nazwisko'),
  selectField(
    'nationality',
    'Narodowość',
    'Narodowość',
    [
      { id: RegistrationNationality.polish, name: 'Polska' },
      { id: RegistrationNationality.other, name: 'Inne' },
    ],
    RegistrationNationality.polish,
  ),
  {
    kind: 'radio',
    name: 'gender',
    label: 'Płeć',
    value: RegistrationGender.male,
    options: [
      { id: RegistrationGender.male, name: 'Mężczyzna', icon: 'img/icons/male-white.svg' },
      { id: RegistrationGender.female, name: 'Kobieta', icon: 'img/icons/female-white.svg' },
    ],
  },
];

@Component({
  selector: 'registration-five-steps-inputs-basic',
  imports: [ReactiveFormsModule, FormFieldsComponent, StepButtonsComponent],
  template: `
    <form [formGroup]="registrationForm" (ngSubmit)="onSubmit()">
      <form-fields [form]="registrationForm" [fields]="fields" />
      <step-buttons [hasBack]="false" />
    </form>
  `,
  styleUrl: './tab.css',
})
export class RegistrationFiveStepsInputsBasicComponent extends RegistrationFiveStepsInputsBase {
  readonly tab = registrationFiveStepsTabs.Basic;
  protected readonly fields = FIELDS;
  readonly registrationForm = formOf(FIELDS);

  protected override values(): Record<string, unknown> {
    // The form's values are spread last, so they win if sameForAll has the same name.
    return { ...sameForAll, ...super.values() };
  }
}
