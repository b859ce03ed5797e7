import { DEMO_CODE } from '../../../operator/accounts/codes.ts';
import { LoginStatus, RegistrationStatus } from '../../../src/records/account.enums.ts';
import type { Asked } from './fault-proxy.ts';
import { type People, type Person, codeOf } from './people.ts';

/**
 * Lets the test use a different confirmation code for each person. The stand-in server knows only the code 123456, so
 * this class translates the codes in the requests.
 */
export class Codes {
  readonly #people: People;
  /** The person to whom the last code was sent, for each session and purpose. */
  readonly #sentTo = new Map<string, Person | undefined>();

  constructor(people: People) {
    this.#people = people;
  }

  note(asked: Asked, answer: string): void {
    const fields = fieldsOf(asked);
    const phone = (fields.get('phone') ?? fields.get('telephone'))?.replace(/\D/g, '');
    const send = (to: Person | undefined) => this.#sentTo.set(placeOf(asked), to);
    if (answer.includes(LoginStatus.TWO_FACTOR_AUTHENTICATION)) send(this.#people.named(fields.get('login')!));
    const isSent =
      answer.includes('sms_password_recovery') ||
      (fields.has('phone') && answer.includes(RegistrationStatus.smsVerification));
    if (isSent) send(this.#people.find((person) => !!phone?.endsWith(person.phone)));
  }

  translate(asked: Asked): Buffer {
    const person = this.#sentTo.get(placeOf(asked));
    const typed = person && new RegExp(`(?<=\\b(code|email_token)=)${codeOf(person)}\\b`);
    return typed?.test(asked.body.toString())
      ? Buffer.from(asked.body.toString().replace(typed, DEMO_CODE))
      : asked.body;
  }
}

export const fieldsOf = ({ method, address, body }: Asked): URLSearchParams =>
  new URLSearchParams(method === 'GET' ? address.split('?')[1] : body.toString());

const placeOf = ({ cookie, address }: Asked): string =>
  `${cookie} ${/restore_password|sms_verification/.exec(address)?.[0] ?? 'second factor'}`;
