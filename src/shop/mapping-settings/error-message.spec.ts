import { getErrorMessage } from './error-message';

it.each([
  ['Urządzenie nie jest zmapowane', 'Urządzenie nie jest zmapowane'],
  ['403 {"error_message": "Brak dostępu"}', 'Brak dostępu'],
  ['403 error_message: none', '403 error_message: none'],
])('reads "%s"', (detail, message) => {
  expect(getErrorMessage(detail)).toBe(message);
});
