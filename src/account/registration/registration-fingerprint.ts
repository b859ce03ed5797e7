import { RegistrationStatus } from '../../records/account.enums';
import type { RegistrationOptions } from '../../records/registration.model';

/** Data by which the app recognises a player's unfinished registration on the server. */
export interface Fingerprint {
  steps: readonly (RegistrationStatus | undefined)[];
  firstName?: string;
  lastName?: string;
  telephone?: string;
}

export const fingerprintOf = ({ status, user }: Partial<RegistrationOptions>): Fingerprint => ({
  steps: [status],
  firstName: user?.firstName,
  lastName: user?.lastName,
  telephone: user?.telephone,
});

export const fingerprintOfForm = (body: FormData): Fingerprint => ({
  steps: [RegistrationStatus.smsVerification, RegistrationStatus.openMail],
  firstName: body.get('first_name')?.toString(),
  lastName: body.get('last_name')?.toString(),
  telephone: body.get('telephone')?.toString(),
});

/**
 * Whether the registration on the server matches `fingerprint`. Names and numbers that the server leaves out are
 * ignored.
 */
export function matchesFingerprint(
  fingerprint: Fingerprint,
  { status, user = {} }: Partial<RegistrationOptions>,
): boolean {
  const isSameName = (name: 'firstName' | 'lastName') => !user[name] || bare(user[name]) === bare(fingerprint[name]);
  const isSameNumber = !user.telephone || subscriberOf(user.telephone) === subscriberOf(fingerprint.telephone);
  return fingerprint.steps.includes(status) && isSameName('firstName') && isSameName('lastName') && isSameNumber;
}

/** Removes spaces, punctuation and capitals from a name, because the server may format it differently. */
const bare = (text = ''): string => text.toLowerCase().replace(/[^\p{L}\p{N}]/gu, '');

/** The last nine digits of a telephone number, without the calling code. */
const subscriberOf = (telephone = ''): string => telephone.replace(/\D/g, '').slice(-9);
