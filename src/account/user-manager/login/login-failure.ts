import { HttpErrorResponse } from '@angular/common/http';
import { serverMessage } from '../../../ui/forms/server-messages';

export const TEMPORARY_PROBLEM = 'Wystąpiły przejściowe problemy, spróbuj zalogować się za kilka minut';

/** Wrong data comes with the server's own words; whatever else fails is not the player's doing. */
export function loginFailure(error: unknown): string {
  const isRefusal = error instanceof HttpErrorResponse && error.status === 406;
  return (isRefusal && serverMessage(error)) || TEMPORARY_PROBLEM;
}
