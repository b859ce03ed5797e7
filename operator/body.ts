import { HttpError } from './errors.ts';

/**
 * Parses a body by its content, as the app sends JSON to some calls under a form's `Content-Type`. Form fields arrive
 * percent-encoded, so a form never begins like a JSON record.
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
