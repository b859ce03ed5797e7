import { ProductType } from '../../../records/app.enums';
import { typedValues } from '../registration.fields';
import { type RegistrationFiveStepsService, registrationFiveStepsTabs } from './registration-five-steps.service';

/** Everything that the player has entered so far. It is sent to the server whenever he submits a tab of the form. */
export function registrationBody({ registrationData, files, forms }: RegistrationFiveStepsService): FormData {
  const body = new FormData();
  for (const [name, value] of Object.entries(typedValues(registrationData())))
    body.append(name, String(value ?? undefined));
  body.append('registration_product_type', ProductType.sportsbook);
  const documents = forms.get(registrationFiveStepsTabs.Documents)?.controls;
  for (const [name, file] of files)
    // Leaves out pictures whose field is hidden, because the server would refuse them.
    if (documents?.[name]?.disabled) continue;
    else if (file) body.append(name, file, file.name);
    else body.append(name, 'null');
  return body;
}
