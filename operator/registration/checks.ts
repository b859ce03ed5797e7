import { RegistrationDocuments } from '../../src/records/account.enums.ts';
import { RegistrationGender, RegistrationNationality } from '../../src/records/registration.model.ts';
import { bareTelephone } from '../accounts/account.ts';
import { passwordProblem } from '../accounts/password-routes.ts';
import type { SentFile, SentForm } from '../multipart.ts';

export type FieldErrors = Record<string, string[]>;

/** A rule for one field. Returns an error message, or nothing if the field is valid. */
type Check = (text: string) => string | false | undefined;

export const MISSING = 'To pole jest wymagane.';
const LARGEST_PICTURE = 9 * 1024 * 1024;
const PICTURES = ['image/jpeg', 'image/png', 'image/gif', 'application/pdf'];
/** A PESEL that is refused only when the last tab is sent, for tests and demos. */
const REFUSED_PESEL = '44051401359';

const oneOf =
  (list: object): Check =>
  (text) =>
    !Object.values(list).includes(text) && 'Wybierz jedną z możliwości.';
export const ticked: Check = (text) => text !== 'true' && 'Ta zgoda jest konieczna.';
const given: Check = () => undefined;
const amount: Check = (text) => !(Number(text) > 0) && 'Podaj liczbę większą od zera.';

export const digitsOf = (telephone: string): string => telephone.replace(/\D/g, '');
export const telephoneProblem: Check = (text) => {
  const isPolish = /^\s*(\+|00)\s*48/.test(text);
  const isWhole = isPolish ? bareTelephone(text).length === 9 : digitsOf(text).length >= 9;
  return !isWhole && 'Podaj pełny numer telefonu.';
};

/** Checks each field by its own rule. All of these fields are required. */
export function check(texts: Record<string, string>, checks: Record<string, Check>): FieldErrors {
  const errors: FieldErrors = {};
  for (const [name, problemOf] of Object.entries(checks)) {
    const text = texts[name] ?? '';
    const problem = text ? problemOf(text) : MISSING;
    if (problem) errors[name] = [problem];
  }
  return errors;
}

interface CheckContext {
  now: number;
  isTaken: (key: 'login' | 'email', value: string) => boolean;
}

export const accountChecks = (texts: Record<string, string>, { isTaken }: CheckContext): Record<string, Check> => ({
  login: (login) =>
    (!/^[\w.-]{4,}$/.test(login) && 'Login musi mieć co najmniej 4 znaki: litery bez ogonków, cyfry, kropki.') ||
    (isTaken('login', login) && 'Ten login jest już zajęty.'),
  email: (email) =>
    (!/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email) && 'Podaj poprawny adres e-mail.') ||
    (isTaken('email', email) && 'Konto z tym adresem e-mail już istnieje.'),
  email_repeat: (text) => text !== texts['email'] && 'Adresy e-mail nie są takie same.',
  password: passwordProblem,
  password_repeat: (text) => text !== texts['password'] && 'Podane hasła nie są takie same.',
  accept_terms: ticked,
});

export const personChecks = ({ now }: CheckContext): Record<string, Check> => ({
  first_name: given,
  last_name: given,
  gender: oneOf(RegistrationGender),
  address_1: given,
  postal_code: given,
  city: given,
  birth_date: (date) => ageProblem(date, now),
});

/**
 * Errors in the long registration form. With `isInTabs`, the form is sent after each tab and contains one more consent.
 */
export function longFormErrors({ texts, files }: SentForm, isInTabs: boolean, context: CheckContext): FieldErrors {
  const isPolish = texts['nationality'] === RegistrationNationality.polish;
  const hasBack = isPolish && texts['proof_of_identity_type'] === RegistrationDocuments.nationalId;
  const errors = check(texts, {
    ...personChecks(context),
    nationality: oneOf(RegistrationNationality),
    postal_code: (code) => isPolish && !/^\d{2}-\d{3}$/.test(code) && 'Podaj kod pocztowy w postaci 12-345.',
    proof_of_identity_type: oneOf(RegistrationDocuments),
    telephone: telephoneProblem,
    iban: ibanProblem,
    wager_D: amount,
    wager_M: amount,
    game_session_time_D: amount,
    game_session_time_M: amount,
    ...accountChecks(texts, context),
    ...(isInTabs && { agree_personal_data_process: ticked }),
    confirm_data_true: ticked,
    confirm_bank_account_owner: ticked,
    ...(isPolish && { national_id_number: (number) => peselProblem(number, !!texts['password']) }),
  });
  for (const [name, isNeeded] of [
    ['proof_of_identity_front', true],
    ['proof_of_identity_back', hasBack],
  ] as const) {
    const problem = files[name] ? pictureProblem(files[name]) : isNeeded && MISSING;
    if (problem) errors[name] = [problem];
  }
  return { ...errors, ...promotionErrors(texts) };
}

/** The promotion code is optional. So it has a function of its own: `check` requires every field. */
export const promotionErrors = ({ promocode }: Record<string, string>): FieldErrors =>
  promocode && promocode !== 'BONUS10' ? { promocode: ['Niepoprawny kod promocyjny'] } : {};

function ibanProblem(iban: string): string | false {
  if (iban === 'PL') return MISSING;
  return !(iban.startsWith('PL') ? /^PL\d{26}$/ : /^[A-Z]{2}\d{2}\w{10,30}$/).test(iban) && 'Podaj pełny numer konta.';
}

function peselProblem(pesel: string, isLastTab: boolean): string | false {
  const weights = [1, 3, 7, 9, 1, 3, 7, 9, 1, 3, 1];
  const sum = weights.reduce((total, weight, index) => total + weight * Number(pesel[index]), 0);
  const isWrong = !/^\d{11}$/.test(pesel) || sum % 10 !== 0 || (isLastTab && pesel === REFUSED_PESEL);
  return isWrong && 'Niepoprawny numer PESEL.';
}

function pictureProblem({ name, type, bytes }: SentFile): string | false {
  if (bytes > LARGEST_PICTURE) return 'Plik jest za duży: może mieć najwyżej 9 MB.';
  if (!PICTURES.includes(type)) return 'Wyślij zdjęcie albo skan: JPG, PNG, GIF lub PDF.';
  return name.includes('zle') && 'Zdjęcie jest nieczytelne. Zrób je jeszcze raz.';
}

function ageProblem(date: string, now: number): string | false {
  const [year, month, day] = date.split('-').map(Number);
  const birth = new Date(Date.UTC(year!, month! - 1, day));
  if (!/^\d{4}-\d{2}-\d{2}$/.test(date) || birth.getUTCMonth() + 1 !== month) return 'Podaj poprawną datę urodzenia.';
  return Date.UTC(year! + 18, month! - 1, day) > now && 'Konto może założyć osoba, która ukończyła 18 lat.';
}
