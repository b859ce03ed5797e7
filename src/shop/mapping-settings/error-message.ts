/** Extracts the message if a refusal quotes another service's response: `… {"error_message": "…"}`. */
export function getErrorMessage(detail: string): string {
  const start = detail.indexOf('error_message');
  if (start < 0) return detail;
  try {
    const { error_message } = JSON.parse(`{"${detail.slice(start)}`) as { error_message?: unknown };
    return typeof error_message === 'string' ? error_message : detail;
  } catch {
    return detail;
  }
}
