import { HttpError } from './errors.ts';

/**
 * Parses a request's body as JSON or as form fields. The first character decides, because by the API contract the
 * server must not rely on the `Content-Type`. Form fields are percent-encoded, so they never begin with a bracket or a
 * quotation mark.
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
