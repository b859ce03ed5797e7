import { HttpErrorResponse } from '@angular/common/http';
import type { AbstractControl, FormGroup } from '@angular/forms';
import type { UserApiError } from '../../records/session.model';

/** Name of the control error that contains the server's message. It is removed when the field is edited. */
export const SERVER_SIDE = 'serverSide';

/** For failures without a message from the server. */
export const OPERATION_FAILED = 'Operacja nie powiodła się, proszę spróbować później.';

/** For failures that the server doesn't explain and that customer service can help with. */
export const ANSWER_FAILED =
  'Operacja nie powiodła się, proszę spróbować później lub skontaktować się z Biurem Obsługi Klienta.';

export interface MessageRules {
  /** Chooses which of the server's texts for a field is shown; without this function it is the first one. */
  choose?: (texts: string[]) => string | undefined;
  /** Whether the answer's `detail` is shown even if the answer has an `error`, too. */
  isDetailFirst?: boolean;
}

/** The server's messages that no field shows: the form has to show them. */
export interface OtherMessages {
  /** The message about the request as a whole. */
  whole?: string;
  /** Messages about fields that the form lacks, by the server's names for them. */
  others: Readonly<Partial<Record<string, string>>>;
  /** `whole` and `others` in one text, for forms with a single place for messages. */
  rest?: string;
}

/**
 * Shows the server's messages at the form's fields that they are about, as the error `serverSide`, and removes those of
 * an earlier answer. Returns the messages that no field shows. Takes the failure of a request or the refusal of a
 * command (`outcome`). Enable a disabled form first: enabling validates it again, which would remove the messages.
 */
export function showServerMessages(
  form: Pick<FormGroup, 'controls' | 'get'>,
  failure: unknown,
  { choose = (texts) => texts[0], isDetailFirst = false }: MessageRules = {},
): OtherMessages {
  const answer = answerOf(failure);
  Object.values(form.controls).forEach(removeServerMessage);
  const others: Record<string, string> = {};
  for (const [name, given] of Object.entries(answer?.errors ?? {})) {
    const text = choose([given].flat().filter((one) => typeof one === 'string'));
    if (!text) continue;
    const control = form.get([name]);
    if (!control) {
      others[name] = text;
      continue;
    }
    control.setErrors({ ...control.errors, [SERVER_SIDE]: text });
    control.markAsTouched();
  }
  const whole = (isDetailFirst && textOf(answer?.detail)) || wholeMessageOf(answer);
  const rest = [whole, ...Object.values(others)].filter(Boolean).join(' ') || undefined;
  return { whole, others, rest };
}

/** What the server says about the request as a whole. */
export const serverMessage = (failure: unknown): string | undefined => wholeMessageOf(answerOf(failure));

/**
 * All of the server's messages in one text, about the request and about single fields. No form is passed, as loading
 * the forms' code would slow down the app's start.
 */
export const allServerMessages = (failure: unknown): string | undefined =>
  showServerMessages({ controls: {}, get: () => null }, failure).rest;

function removeServerMessage(control: AbstractControl): void {
  if (!control.hasError(SERVER_SIDE)) return;
  const { [SERVER_SIDE]: _, ...own } = control.errors ?? {};
  control.setErrors(Object.keys(own).length ? own : null);
}

/**
 * Only a record can contain the server's messages. A broken gateway answers with a page as text, and for a lost
 * connection there is only an event.
 */
function answerOf(failure: unknown): UserApiError | undefined {
  const body: unknown = failure instanceof HttpErrorResponse ? failure.error : failure;
  const isRecord = body !== null && typeof body === 'object' && !(body instanceof Event) && !(body instanceof Error);
  return isRecord ? body : undefined;
}

const textOf = (value: unknown): string | undefined => (value && typeof value === 'string' ? value : undefined);

const wholeMessageOf = (answer?: UserApiError): string | undefined =>
  textOf(answer?.error) ?? textOf(answer?.error_message) ?? textOf(answer?.detail);
