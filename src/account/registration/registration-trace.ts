import { RegistrationStatus } from '../../records/account.enums';
import type { RegistrationOptions } from '../../records/registration.model';

/** Data by which a dialog recognises its registration on the server. */
export interface Trace {
  /** The registration waits for one of these steps. */
  steps: readonly (RegistrationStatus | undefined)[];
  firstName?: string;
  lastName?: string;
  telephone?: string;
}

export const traceOf = ({ status, user }: Partial<RegistrationOptions>): Trace => ({
  steps: [status],
  firstName: user?.firstName,
  lastName: user?.lastName,
  telephone: user?.telephone,
});

export const traceOfForm = (body: FormData): Trace => ({
  steps: [RegistrationStatus.smsVerification, RegistrationStatus.openMail],
  firstName: body.get('first_name')?.toString(),
  lastName: body.get('last_name')?.toString(),
  telephone: body.get('telephone')?.toString(),
});

/**
 * Whether the registration on the server matches this trace. A name or number that the server leaves out isn't
 * compared.
 */
export function isTraceOf(trace: Trace, { status, user = {} }: Partial<RegistrationOptions>): boolean {
  const isSameName = (name: 'firstName' | 'lastName') => !user[name] || bare(user[name]) === bare(trace[name]);
  const isSameNumber = !user.telephone || subscriberOf(user.telephone) === subscriberOf(trace.telephone);
  return trace.steps.includes(status) && isSameName('firstName') && isSameName('lastName') && isSameNumber;
}

/**
 * A name without blanks, punctuation and capitals, to compare it with another: servers write names in their own way.
 */
const bare = (text = ''): string => text.toLowerCase().replace(/[^\p{L}\p{N}]/gu, '');

/** The last nine digits of a telephone number: the same with a calling code or without. */
const subscriberOf = (telephone = ''): string => telephone.replace(/\D/g, '').slice(-9);
