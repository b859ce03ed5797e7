import { HttpErrorResponse } from '@angular/common/http';
import type { AbstractControl, FormGroup } from '@angular/forms';
import type { UserApiError } from '../../records/session.model';

/** Name of the form control's error that contains the server's message. Editing the field removes this error. */
export const SERVER_SIDE = 'serverSide';

/** Shown if the server sent no message about a failure. */
export const OPERATION_FAILED = 'Operacja nie powiodła się, proszę spróbować później.';

/** Like `OPERATION_FAILED`, but also refers the player to customer service. */
export const FAILED_CONTACT_SUPPORT =
  'Operacja nie powiodła się, proszę spróbować później lub skontaktować się z Biurem Obsługi Klienta.';

export interface MessageRules {
  /** Chooses one of several messages about the same field. By default the first one is shown. */
  choose?: (texts: string[]) => string | undefined;
  /** If the response contains both `detail` and `error`, shows `detail`. By default `error` is shown. */
  isDetailFirst?: boolean;
}

/** The server's messages that don't belong to any field of the form. The page must show them itself. */
export interface OtherMessages {
  /** The message about the request as a whole. */
  whole?: string;
  /** Messages about fields that the form doesn't have. The keys are the server's names of these fields. */
  others: Readonly<Partial<Record<string, string>>>;
  /** The messages in `whole` and `others`, joined into one text. */
  rest?: string;
}

/**
 * Shows the server's messages at the form's fields, and returns those that don't belong to any field. Enable the form
 * before you call this, because enabling it removes the messages.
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

/** The server's message about the request as a whole. */
export const serverMessage = (failure: unknown): string | undefined => wholeMessageOf(answerOf(failure));

/**
 * All of the server's messages as one text. This also works without Angular's form code, which would slow down the
 * app's start.
 */
export const allServerMessages = (failure: unknown): string | undefined =>
  showServerMessages({ controls: {}, get: () => null }, failure).rest;

function removeServerMessage(control: AbstractControl): void {
  if (!control.hasError(SERVER_SIDE)) return;
  const { [SERVER_SIDE]: _, ...own } = control.errors ?? {};
  control.setErrors(Object.keys(own).length ? own : null);
}

/**
 * Returns the response's body if it can contain messages. The body is a string if a broken gateway sent an HTML page,
 * and a `ProgressEvent` if the connection was lost.
 */
function answerOf(failure: unknown): UserApiError | undefined {
  const body: unknown = failure instanceof HttpErrorResponse ? failure.error : failure;
  const isRecord = body !== null && typeof body === 'object' && !(body instanceof Event) && !(body instanceof Error);
  return isRecord ? body : undefined;
}

const textOf = (value: unknown): string | undefined => (value && typeof value === 'string' ? value : undefined);

const wholeMessageOf = (answer?: UserApiError): string | undefined =>
  textOf(answer?.error) ?? textOf(answer?.error_message) ?? textOf(answer?.detail);
