import { Component } from '@angular/core';
import { FormControl, ReactiveFormsModule } from '@angular/forms';
import { environment } from '../../../../environments/environment';
import { operatorCompany } from '../../../../environments/operator-company';
import { RegistrationFiveStepsCustomCheckboxComponent } from '../../../../ui/forms/custom-checkbox.component';
import { type FormField, FormFieldsComponent, formOf } from '../../../../ui/forms/form-fields.component';
import { PersonalDataControllerMessageComponent } from '../../../data-protection/personal-data-controller-message.component';
import { DataProtectionDeclarationComponent } from '../../../data-protection/data-protection-declaration.component';
import { textField } from '../../registration.fields';
import { consents, registrationFiveStepsTabs } from '../registration-five-steps.service';
import { RegistrationFiveStepsInputsBase } from './registration-five-steps-inputs-base';
import { StepButtonsComponent } from './step-buttons.component';

const FIELDS: FormField[] = [
  textField('login', 'login'),
  textField('email', 'E-mail'),
  textField('password', 'hasło'),
  textField('password_repeat', 'Powtórz hasło'),
];

/** The last tab of a registration. It sends the password, which makes the server open the account. */
@Component({
  selector: 'registration-five-steps-inputs-login',
  imports: [
    ReactiveFormsModule,
    DataProtectionDeclarationComponent,
    FormFieldsComponent,
    PersonalDataControllerMessageComponent,
    RegistrationFiveStepsCustomCheckboxComponent,
    StepButtonsComponent,
  ],
  templateUrl: './registration-five-steps-inputs-login.component.html',
  styleUrl: './tab.css',
})
export class RegistrationFiveStepsInputsLoginComponent extends RegistrationFiveStepsInputsBase {
  readonly tab = registrationFiveStepsTabs.Login;
  protected readonly fields = FIELDS;
  protected readonly originUrl = environment.gatewaysUrl.cms;
  protected readonly company = operatorCompany;
  readonly registrationForm = formOf(FIELDS);

  constructor() {
    super();
    // Unticked consents are sent, too, because the server validates them.
    for (const name of consents) this.registrationForm.addControl(name, new FormControl(false));
  }

  protected override values(): Record<string, unknown> {
    const { login, email, ...others } = super.values();
    return { login, email, email_repeat: email, ...others };
  }
}
