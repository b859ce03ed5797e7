import { RegistrationStatus } from '../../records/account.enums';
import type { RegistrationOptions } from '../../records/registration.model';

/** By which a registration is known again at the server. */
export interface Trace {
  /** It waits for one of these. */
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

/** What the server doesn't say of the player speaks against nobody. */
export function isTraceOf(trace: Trace, { status, user = {} }: Partial<RegistrationOptions>): boolean {
  const isSameName = (name: 'firstName' | 'lastName') => !user[name] || bare(user[name]) === bare(trace[name]);
  const isSameNumber = !user.telephone || subscriberOf(user.telephone) === subscriberOf(trace.telephone);
  return trace.steps.includes(status) && isSameName('firstName') && isSameName('lastName') && isSameNumber;
}

/** Servers write names and numbers in their own way. */
const bare = (text = ''): string => text.toLowerCase().replace(/[^\p{L}\p{N}]/gu, '');

/** With a calling code or without. */
const subscriberOf = (telephone = ''): string => telephone.replace(/\D/g, '').slice(-9);
