import type { LoginResult } from '../../../session/login.service';
import { serverMessage } from '../../../ui/forms/server-messages';

export const TEMPORARY_PROBLEM = 'Wystąpiły przejściowe problemy, spróbuj zalogować się za kilka minut';

/** Wrong data comes with the server's own words; whatever else fails is not the player's doing. */
export function loginFailure(result: LoginResult): string {
  const isWrongData = result.state === 'refused' && result.status === 406;
  return (isWrongData && serverMessage(result.refusal)) || TEMPORARY_PROBLEM;
}
