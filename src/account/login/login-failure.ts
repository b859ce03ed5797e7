import type { LoginResult } from '../../session/login.service';
import { serverMessage } from '../../ui/forms/server-messages';

export const TEMPORARY_PROBLEM = 'Wystąpiły przejściowe problemy, spróbuj zalogować się za kilka minut';

type Refused = Extract<LoginResult, { state: 'refused' }>;
export const isWrongData = (result: LoginResult): result is Refused =>
  result.state === 'refused' && result.status === 406;

/**
 * Returns the message for a failed login: the server's own message if the login or password is wrong, otherwise a
 * general one.
 */
export const loginFailure = (result: LoginResult): string =>
  (isWrongData(result) && serverMessage(result.refusal)) || TEMPORARY_PROBLEM;
