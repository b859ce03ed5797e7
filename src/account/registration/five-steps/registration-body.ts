import { ProductType } from '../../../records/app.enums';
import { typedValues } from '../registration.fields';
import { type RegistrationFiveStepsService, registrationFiveStepsTabs } from './registration-five-steps.service';

/** All that the registration has collected so far. It is sent to the server after each tab. */
export function registrationBody({ registrationData, files, forms }: RegistrationFiveStepsService): FormData {
  const body = new FormData();
  for (const [name, value] of Object.entries(typedValues(registrationData())))
    body.append(name, String(value ?? undefined));
  body.append('registration_product_type', ProductType.sportsbook);
  const documents = forms.get(registrationFiveStepsTabs.Documents)?.controls;
  for (const [name, file] of files)
    // A picture whose field is hidden isn't sent: the server would refuse it.
    if (documents?.[name]?.disabled) continue;
    else if (file) body.append(name, file, file.name);
    else body.append(name, 'null');
  return body;
}
