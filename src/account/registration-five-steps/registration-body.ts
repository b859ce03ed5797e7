/*
 * Turns the collected values and document pictures into one multipart body, which is built anew
 * for each send.
 */
import { ProductType } from '../../records/app.enums';
import type { RegistrationFiveStepsService } from './registration-five-steps.service';

/** Everything collected so far, as the server takes it after each tab. */
export function registrationBody({ registrationData, files }: RegistrationFiveStepsService): FormData {
  const body = new FormData();
  // Null and undefined both go out as the text "undefined"; 0 and false keep theirs.
  for (const [name, value] of Object.entries(registrationData())) body.append(name, String(value ?? undefined));
  body.append('registration_product_type', ProductType.sportsbook);
  // A side without a picture is still named, with the text "null".
  for (const [name, file] of files)
    if (file) body.append(name, file, file.name);
    else body.append(name, 'null');
  return body;
}
