import { HttpError } from './errors.ts';

/**
 * Parses a request's body as JSON or as form fields. The `Content-Type` is ignored, because the app sends some JSON
 * with that of a form. Form fields are percent-encoded, so a form never begins like JSON.
 */
export function parseBody(text: string): unknown {
  const body = text.trim();
  if (!body) return undefined;
  if (/^[[{"]/.test(body)) {
    try {
      return JSON.parse(body);
    } catch {
      throw new HttpError(400, 'Nieprawidłowy JSON');
    }
  }
  return Object.fromEntries(new URLSearchParams(body));
}
