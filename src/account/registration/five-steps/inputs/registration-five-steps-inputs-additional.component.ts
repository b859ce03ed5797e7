/*
 * Collects the player's identity number or date of birth, his contact and account details and his
 * limits. The nationality collected earlier decides which of the first two is shown, and the form
 * holds both throughout. On submit the values are tidied and the date of birth is worked out
 * inside the form, and then the base class sends the form's values.
 */
import { Component, computed, effect, signal } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { environment } from '../../../../environments/environment';
import { RegistrationNationality } from '../../../../records/registration.model';
import { FieldMessageComponent } from '../../../../ui/forms/field-message.component';
import { controlSignal } from '../../../../ui/forms/form-field';
import { type FormField, FormFieldsComponent, formOf } from '../../../../ui/forms/form-fields.component';
import { textField } from '../../registration.fields';
import { getBirthDateFromNationalId, ibanWithPrefix, isNationalIdValid } from '../national-id';
import { registrationFiveStepsTabs } from '../registration-five-steps.service';
import { RegistrationFiveStepsInputsBase } from './registration-five-steps-inputs-base';
import { StepButtonsComponent } from './step-buttons.component';

const BIRTH_DATE: FormField = { kind: 'date', name: 'birth_date', label: 'urodziny' };
const NATIONAL_ID = textField('national_id_number', 'PESEL');

/** Asks Polish players for their PESEL, which contains the date of birth. All others enter the date itself. */
@Component({
  selector: 'registration-five-steps-inputs-additional',
  imports: [ReactiveFormsModule, FieldMessageComponent, FormFieldsComponent, StepButtonsComponent],
  template: `
    <form [formGroup]="registrationForm" (ngSubmit)="onSubmit()">
      <div>
        <form-fields [form]="registrationForm" [fields]="[isPolish() ? nationalId : birthDate]" />
        @if (isPolish() && !isNationalIdRefused()) {
          <field-message [control]="controls['birth_date']!" />
        }
      </div>
      <form-fields [form]="registrationForm" [fields]="fields" />
      <step-buttons (back)="goBack()" />
    </form>
  `,
  styleUrl: './tab.css',
})
export class RegistrationFiveStepsInputsAdditionalComponent extends RegistrationFiveStepsInputsBase {
  readonly tab = registrationFiveStepsTabs.Additional;
  protected readonly nationalId = NATIONAL_ID;
  protected readonly birthDate = BIRTH_DATE;
  /**
   * Read once from the loaded options. It has to stand above the form, which is built from it.
   */
  protected readonly fields = this.commonFields();
  /**
   * The date of birth belongs to the form even when its field is hidden, because a Polish player's
   * date is written into it on submit.
   */
  readonly registrationForm = formOf([BIRTH_DATE, NATIONAL_ID, ...this.fields]);

  protected readonly controls = this.registrationForm.controls;
  /**
   * Looks at the collected data, not at a control of this form. Until a nationality has been
   * collected, the player counts as not Polish and sees the date field.
   */
  protected readonly isPolish = computed(
    () => this.state.registrationData()['nationality'] === RegistrationNationality.polish,
  );
  /**
   * While the PESEL shows its own error, the template hides the message of the date of birth, so
   * that one input doesn't carry two complaints.
   */
  protected readonly isNationalIdRefused = controlSignal(
    signal(this.controls[NATIONAL_ID.name]!),
    ({ invalid, dirty }) => invalid && dirty,
  );

  constructor() {
    super();
    // A disabled control is left out of the form's value and its validity. Other players therefore
    // send no PESEL and aren't held up by its empty field.
    effect(() => {
      if (this.isPolish()) this.controls[NATIONAL_ID.name]!.enable();
      else this.controls[NATIONAL_ID.name]!.disable();
    });
  }

  /**
   * Everything is rewritten before super.onSubmit(), which reads the form's values; a later change
   * would not be sent. An invalid PESEL sets the date to null, so the date from an earlier number
   * can't go out with it.
   */
  override onSubmit(): void {
    const nationalId = this.controls[NATIONAL_ID.name]!;
    const number = String(nationalId.value).trim();
    if (nationalId.enabled) nationalId.setValue(number);
    // A Polish player's date of birth is always taken from his PESEL. Any date that the form already contains is
    // replaced, because he may have corrected the PESEL since.
    if (this.isPolish())
      this.controls[BIRTH_DATE.name]!.setValue(isNationalIdValid(number) ? getBirthDateFromNationalId(number) : null);
    const iban = this.controls['iban']!;
    // The prefix comes from the environment, and the completed number is put back into the field,
    // where the player sees it too.
    iban.setValue(ibanWithPrefix(iban.value, environment.registrationAccountPrefix));
    super.onSubmit();
  }

  private commonFields(): FormField[] {
    const { promocode, defaultLimits } = this.state.initialOptions();
    // Without default limits each limit starts at 0. With them each takes its own value: if just
    // wagerD is given, as 500, wager_D starts at 500 and wager_M gets undefined, not 0.
    const limit = (name: string, label: string, value?: number) =>
      textField(name, label, { value: defaultLimits ? value : 0 });
    return [
      textField('telephone', 'Telefon', { pattern: /^[0-9+ -]*$/, prefix: '+48 ' }),
      textField('iban', 'Numer konta', { cursorAtEnd: true }),
      textField('promocode', 'Kod Promocyjny', { cursorAtEnd: true, value: promocode }),
      limit('wager_D', 'dzienny obrót', defaultLimits?.wagerD),
      limit('wager_M', 'miesięczny obrót', defaultLimits?.wagerM),
      limit('game_session_time_D', 'czas sesji gry dzienny', defaultLimits?.gameSessionTimeD),
      limit('game_session_time_M', 'czas sesji gry miesięczny', defaultLimits?.gameSessionTimeM),
    ];
  }
}
