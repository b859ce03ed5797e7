import type { FastifyInstance } from 'fastify';
import { DocumentsType } from '../../src/records/documents.model.ts';
import {
  type EditableProfile,
  type GdprConsents,
  type UserDetails,
  gdprConsents,
} from '../../src/records/profile.model.ts';
import { lazyState, type ServerContext, type Service } from '../server-context.ts';
import { paymentProfileOf } from '../payments/payments.ts';
import { type Query, textOf } from '../query.ts';
import { check, telephoneProblem } from '../registration/checks.ts';
import { RegistrationGender } from '../../src/records/registration.model.ts';
import { registeredWith } from '../registration/registrations.ts';
import { winBonusOf } from '../wallet/bonuses.ts';
import { fromGrosz } from '../wallet/money.ts';
import { type Account, bareTelephone } from './account.ts';
import { CODE_ATTEMPTS, DEMO_CODE, send } from './codes.ts';
import { documentStatus } from './document-routes.ts';
import { fields, refuse, text } from './requests.ts';
import { type Session, ofPerson } from './sessions.ts';

export const profiles: Service = { base: '/user-api', register: registerProfiles };

const LANGUAGES = [
  { id: 'pl', name: 'polski' },
  { id: 'en', name: 'angielski' },
];

interface Profile {
  address_1: string;
  address_2: string;
  city: string;
  postal_code: string;
  language: string;
  consents: GdprConsents;
}

const profileOf = lazyState((account: Account): Profile => {
  const { texts } = registeredWith(account);
  const agreed = !!account.dataConsent;
  return {
    address_1: texts['address_1'] ?? 'ul. Lipowa 12/3',
    address_2: texts['address_2'] ?? '',
    city: texts['city'] ?? 'Poznań',
    postal_code: texts['postal_code'] ?? '60-101',
    language: texts['language'] ?? 'pl',
    consents: {
      gdpr_personal_data_processing: agreed,
      gdpr_email_contact: false,
      gdpr_sms_contact: false,
      gdpr_web_notifications: false,
      gdpr_phone_contact: false,
    },
  };
});

/** SMS codes that confirm a new telephone number, by the session that requested them. */
const codes = new WeakMap<Session, { telephone: string; reference: string; attempts: number; sentAt: number }>();
/** Shortest time between two SMS codes to the same telephone number. */
const CODE_PAUSE = 30_000;
let lastReference = 0;

function registerProfiles(app: FastifyInstance, { clock, sessions }: ServerContext): void {
  app.get('/user/details/', (request) => detailsOf(sessions.loggedIn(request).account, clock.now()));

  app.get('/user/edit_profile/', (request) => {
    const { account } = sessions.loggedIn(request);
    const { address_1, address_2, city, postal_code, language, consents } = profileOf(account);
    return {
      personal: { address_1, address_2, city, postal_code, telephone: account.telephone },
      languages: LANGUAGES,
      language,
      is_uk: false,
      ...consents,
      gdpr_personal_data_processing: !!account.dataConsent,
    } satisfies EditableProfile;
  });

  app.get('/user/edit_sms_code/', (request) => {
    const session = sessions.loggedIn(request);
    const telephone = textOf(request.query as Query, 'phone') ?? '';
    const problem = telephoneProblem(telephone);
    if (problem) throw refuse.field('telephone', problem);
    const last = codes.get(session);
    const now = clock.now();
    if (last?.telephone === bareTelephone(telephone) && now - last.sentAt < CODE_PAUSE)
      throw refuse.action('Kod został już wysłany. Następny możesz zamówić po 30 sekundach.');
    const reference = `zmiana-${++lastReference}`;
    codes.set(session, { telephone: bareTelephone(telephone), reference, attempts: 0, sentAt: now });
    send('SMS', telephone, `Kod do zmiany numeru: ${DEMO_CODE}`);
    return { client_ref: reference };
  });

  app.post('/user/edit_profile/', (request) => {
    const session = ofPerson(sessions.loggedIn(request));
    const { account } = session;
    const sent = fields(request) as Record<string, string>;
    const errors = check(sent, {
      address_1: () => undefined,
      city: () => undefined,
      postal_code: (code) => !/^\d{2}-\d{3}$/.test(code) && 'Podaj kod pocztowy w postaci 12-345.',
      telephone: telephoneProblem,
      language: (id) => !LANGUAGES.some((language) => language.id === id) && 'Wybierz język z listy.',
    });
    const telephone = bareTelephone(text(sent, 'telephone'));
    const isNewNumber = telephone !== account.telephone;
    const codeProblem = isNewNumber && !errors['telephone'] && problemOfCode(session, sent);
    if (codeProblem) errors['sms_code'] = [codeProblem];
    if (Object.keys(errors).length) throw refuse.fields(errors);

    const profile = profileOf(account);
    for (const name of ['address_1', 'address_2', 'city', 'postal_code', 'language'] as const)
      profile[name] = text(sent, name);
    for (const name of gdprConsents) profile.consents[name] = text(sent, name) === '1';
    account.dataConsent = !!profile.consents.gdpr_personal_data_processing;
    if (isNewNumber) {
      const words = 'Numer telefonu Twojego konta został zmieniony. Jeśli to nie Ty, zmień hasło i zadzwoń do nas.';
      send('SMS', account.telephone, words);
      send('e-mail', account.email, words);
      account.telephone = telephone;
      account.telephoneSince = clock.now();
      codes.delete(session);
    }
    return {};
  });
}

function problemOfCode(session: Session, sent: Record<string, string>): string | undefined {
  const typed = text(sent, 'sms_code');
  const code = codes.get(session);
  if (!typed) return 'Podaj kod, który wysłaliśmy na nowy numer.';
  const isForIt =
    code?.telephone === bareTelephone(text(sent, 'telephone')) && code.reference === text(sent, 'edit_client_ref');
  if (!isForIt || code.attempts >= CODE_ATTEMPTS) return 'Kod wygasł. Poproś o nowy.';
  if (typed === DEMO_CODE) return undefined;
  code.attempts++;
  return 'Nieprawidłowy kod.';
}

function detailsOf(account: Account, now: number): UserDetails {
  const { texts } = registeredWith(account);
  const { address_1, address_2, city, postal_code } = profileOf(account);
  const { bankAccounts, withdrawals } = paymentProfileOf(account);
  const real = fromGrosz(account.ledger.balance);
  const bonus = winBonusOf(account, now)?.money ?? 0;
  return {
    verificated: documentStatus(account, DocumentsType.identity) === 'approved',
    login: account.login,
    first_name: account.firstName,
    last_name: account.lastName,
    gender: texts['gender'] === RegistrationGender.female ? 'Kobieta' : 'Mężczyzna',
    birth_date: texts['birth_date']!,
    address_1,
    address_2,
    city,
    postal_code,
    country: 'Polska',
    email: account.email,
    telephone: account.telephone,
    payment: {
      bank_account: bankAccounts[0]?.name ?? texts['iban'],
      transaction_value__sum: fromGrosz(withdrawals.reduce((sum, { amount }) => sum + amount, 0)),
    },
    wallet: {
      totalBalance: fromGrosz(account.ledger.balance + bonus),
      balance: real,
      bonusBalanceRealPart: 0,
      bonusBalanceBonusPart: fromGrosz(bonus),
      withdrawableBalance: real,
      bonusQueueSum: account.bonusQueue.map(({ bonus_amount }) => ({ value: bonus_amount })),
      currency: 'PLN',
    },
  };
}
