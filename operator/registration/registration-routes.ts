import type { FastifyInstance } from 'fastify';
import { RegistrationStatus } from '../../src/records/account.enums.ts';
import {
  type RegistrationAnswer,
  type RegistrationOptionsAnswer,
  type SmsCheckAnswer,
  registeredFields,
} from '../../src/records/registration.model.ts';
import { bareTelephone } from '../accounts/account.ts';
import { fields, refuse, text } from '../accounts/requests.ts';
import type { Session } from '../accounts/sessions.ts';
import { TERMS_VERSION } from '../accounts/user-routes.ts';
import { readMultipart } from '../multipart.ts';
import type { ServerContext, Service } from '../server-context.ts';
import { type Query, textOf } from '../query.ts';
import {
  type FieldErrors,
  MISSING,
  accountChecks,
  check,
  digitsOf,
  longFormErrors,
  personChecks,
  promotionErrors,
  telephoneProblem,
  ticked,
} from './checks.ts';
import { type Registration, registrationsOf } from './registrations.ts';

export const registration: Service = { base: '/user-api', register: registerRegistration };

const COUNTRIES = {
  PL: 'Polska', AT: 'Austria', BE: 'Belgia', CZ: 'Czechy', DK: 'Dania', FR: 'Francja', ES: 'Hiszpania', NL: 'Holandia',
  IE: 'Irlandia', LT: 'Litwa', DE: 'Niemcy', NO: 'Norwegia', SK: 'Słowacja', SE: 'Szwecja', UA: 'Ukraina',
  GB: 'Wielka Brytania', IT: 'Włochy',
}; // prettier-ignore

function registerRegistration(app: FastifyInstance, server: ServerContext): void {
  const { sessions, clock } = server;
  const registrations = registrationsOf(server);

  const contextOf = (session: Session, texts: Registration['texts']) => ({
    now: clock.now(),
    isTaken: (key: 'login' | 'email', value: string) => registrations.isTaken(key, value, session, texts),
  });
  const optionsFor = (session: Session): RegistrationOptionsAnswer => {
    const current = registrations.of(session);
    const known = registeredFields.filter((name) => current?.texts[name]);
    return {
      status: current?.status ?? RegistrationStatus.openBasic,
      terms: TERMS_VERSION,
      countries: Object.entries(COUNTRIES).map(([id, name]) => ({ id, name })),
      languages: [
        { id: 'pl', name: 'polski' },
        { id: 'en', name: 'angielski' },
      ],
      currencies: ['PLN'],
      default_limits: { wager_D: 500, wager_M: 5000, game_session_time_D: 4, game_session_time_M: 60 },
      show_protection_facilities_read: true,
      ...(current && { user: Object.fromEntries(known.map((name) => [name, current.texts[name]])) }),
    };
  };

  for (const step of ['singlestep', 'basic', 'personal'])
    app.get(`/user/register/${step}/`, (request, reply) => optionsFor(sessions.open(request, reply)));

  app.post('/user/register/singlestep/', async (request, reply) => {
    const session = sessions.open(request, reply);
    const isInTabs = !textOf(request.query as Query, 'product_type');
    const form = await readMultipart(request);
    refuseIfAny(longFormErrors(form, isInTabs, contextOf(session, form.texts)));
    // The form without tabs has no field for an SMS code. Telephone numbers that end in 0 are for testing the
    // activation by e-mail.
    const isByMail = !isInTabs || digitsOf(form.texts['telephone']!).endsWith('0');
    registrations.continue(
      session,
      form.texts,
      isByMail ? RegistrationStatus.openMail : RegistrationStatus.smsVerification,
      Object.values(form.files).map(({ name }) => name),
    );
    return { sms_verification: !isByMail } satisfies RegistrationAnswer;
  });

  app.post('/user/register/basic/', (request, reply) => {
    const session = sessions.open(request, reply);
    const texts = fields(request) as Record<string, string>;
    refuseIfAny({
      ...check(texts, { ...accountChecks(texts, contextOf(session, texts)), protection_facilities_read: ticked }),
      ...promotionErrors(texts),
    });
    registrations.continue(session, texts, RegistrationStatus.openPersonal);
    return {};
  });

  app.post('/user/register/personal/', async (request, reply) => {
    const session = sessions.open(request, reply);
    const known = registrations.of(session);
    if (!known) throw refuse.form('Rejestracja wygasła. Zacznij od początku.');
    const { texts } = await readMultipart(request);
    const telephone = digitsOf(texts['telephone'] ?? '');
    refuseIfAny(
      check(texts, { ...personChecks(contextOf(session, texts)), ...(telephone && { telephone: telephoneProblem }) }),
    );
    const isByMail = !telephone || telephone.endsWith('0');
    registrations.continue(
      session,
      { ...known.texts, ...texts },
      isByMail ? RegistrationStatus.openMail : RegistrationStatus.smsVerification,
    );
    return { ...(!isByMail && { sms_verification: true }), user: nameOf(texts) } satisfies RegistrationAnswer;
  });

  app.get('/user/register/sms_verification/', (request, reply) => {
    const session = sessions.open(request, reply);
    const current = registrations.of(session);
    const phone = textOf(request.query as Query, 'phone');
    if (phone === undefined) {
      const options = optionsFor(session);
      // The player may have corrected the number in another browser.
      if (options.user?.telephone)
        options.user.telephone = digitsOf(current?.code?.telephone ?? options.user.telephone);
      return options;
    }
    if (current?.status !== RegistrationStatus.smsVerification) return { status: optionsFor(session).status };
    const problem = telephoneProblem(phone);
    if (problem) throw refuse.field('telephone', problem);
    if (!registrations.sendCode(current, phone))
      throw refuse.action('Kod został już wysłany. Następny możesz zamówić po 30 sekundach.');
    return { status: RegistrationStatus.smsVerification };
  });

  app.post('/user/register/sms_verification/', (request, reply) => {
    const session = sessions.open(request, reply);
    const current = registrations.of(session);
    if (current?.status !== RegistrationStatus.smsVerification)
      throw refuse.form('Rejestracja wygasła. Zacznij od początku.');
    const sent = fields(request);
    if (
      bareTelephone(decoded(text(sent, 'telephone'))) !==
      bareTelephone(current.code?.telephone ?? current.texts['telephone']!)
    )
      throw refuse.field('code', 'Ten kod wysłano na inny numer.');
    const code = text(sent, 'code');
    const problem = code ? registrations.confirm(session, current, code, reply) : MISSING;
    if (problem) throw refuse.field('code', problem);
    return { success: true, user: nameOf(current.texts) } satisfies SmsCheckAnswer;
  });
}

function refuseIfAny(errors: FieldErrors): void {
  if (Object.keys(errors).length) throw refuse.fields(errors);
}

const nameOf = (texts: Record<string, string>) => ({
  first_name: texts['first_name']!,
  last_name: texts['last_name']!,
});

/** Some clients percent-encode the telephone number several times. */
function decoded(value: string): string {
  try {
    const once = decodeURIComponent(value);
    return once === value ? value : decoded(once);
  } catch {
    return value;
  }
}
