import { HttpErrorResponse } from '@angular/common/http';
import type { AbstractControl, FormGroup } from '@angular/forms';
import type { UserApiError } from '../../records/session.model';

/** Name of the control error that carries the server's words. It goes when the field is edited. */
export const SERVER_SIDE = 'serverSide';

/**
 * Puts the server's words on the fields that they are about, as the error `serverSide`, and gives back what it says
 * about the form as a whole. Texts of fields that the form lacks show nowhere.
 */
export function showServerMessages(
  form: FormGroup,
  failure: unknown,
  choose: (texts: string[]) => string | undefined = (texts) => texts[0],
): string | undefined {
  const answer = answerOf(failure);
  for (const [name, texts] of Object.entries(answer?.errors ?? {})) {
    const control: AbstractControl | null = form.get([name]);
    const text = Array.isArray(texts) ? choose(texts) : undefined;
    if (!control || !text) continue;
    control.setErrors({ ...control.errors, [SERVER_SIDE]: text });
    control.markAsTouched();
  }
  return wholeMessageOf(answer);
}

/** What the server says about the request as a whole. */
export const serverMessage = (failure: unknown): string | undefined => wholeMessageOf(answerOf(failure));

/** A page of a broken gateway is text, a lost connection an event: neither has words for the player. */
function answerOf(failure: unknown): UserApiError | undefined {
  const body: unknown = failure instanceof HttpErrorResponse ? failure.error : undefined;
  return body !== null && typeof body === 'object' && !(body instanceof Event) ? body : undefined;
}

const wholeMessageOf = (answer?: UserApiError): string | undefined =>
  [answer?.error, answer?.error_message, answer?.detail].find((text) => text && typeof text === 'string');
