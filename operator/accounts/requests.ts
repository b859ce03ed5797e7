import type { FastifyRequest } from 'fastify';
import type { Paged } from '../../src/records/paged.model.ts';
import type { UserApiError } from '../../src/records/session.model.ts';
import { HttpError } from '../errors.ts';
import { type Query, textOf } from '../query.ts';

const refusal = (status: number, body: UserApiError) => new HttpError(status, { ...body });

/** Errors that refuse a request. Each puts its message into the field where the app's screens look for it. */
export const refuse = {
  /** The app shows this message in a snack bar or a dialog. */
  action: (text: string, status = 400) => refusal(status, { error_message: text }),
  field: (field: string, text: string) => refusal(400, { errors: { [field]: [text] } }),
  fields: (errors: Record<string, string[]>) => refusal(400, { errors }),
  /**
   * Refuses a request that several screens send, such as a new limit. By the API contract, some of these screens read
   * the message from `error`, and others from `error_message`.
   */
  anywhere: (text: string) => refusal(400, { error: text, error_message: text }),
  /** Refuses a whole form, not one of its fields. */
  form: (text: string) => refusal(400, { error: text }),
  /** The app shows this message in a dialog. The heading is "Kupon" and `title`. */
  offer: (title: string, detail: string) => new HttpError(400, { title, detail }),
  /** The sportsbook's screens read the message from `message`, all others from `detail`. */
  request: (text: string, status = 400) => new HttpError(status, { detail: text, message: text }),
};

export type Fields = Record<string, unknown>;

export const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** The object in the request's body. Empty if there is no body. */
export function fields(request: FastifyRequest): Fields {
  if (request.body === undefined || request.body === null) return {};
  if (!isRecord(request.body)) throw refuse.request('Nieprawidłowa treść żądania');
  return request.body;
}

/** The text of one field. Empty if the field is missing. */
export function text(record: Fields, key: string): string {
  const value = Object.hasOwn(record, key) ? record[key] : undefined;
  return typeof value === 'string' ? value : typeof value === 'number' ? String(value) : '';
}

const PAGE_SIZE = 10;

/**
 * One page of a list. The links to the next and previous page must end in the page number, because clients read it from
 * there.
 */
export function paged<T>(items: readonly T[], request: FastifyRequest, address: string): Paged<T> {
  const asked = Number(textOf(request.query as Query, 'page') ?? 1);
  const page = Number.isSafeInteger(asked) && asked > 0 ? asked : 1;
  const pages = Math.ceil(items.length / PAGE_SIZE);
  const link = (to: number) => `${address}${address.includes('?') ? '&' : '?'}page=${to}`;
  return {
    count: items.length,
    paginate_by: PAGE_SIZE,
    next: page < pages ? link(page + 1) : null,
    previous: page > 1 && pages > 0 ? link(Math.min(page - 1, pages)) : null,
    results: items.slice((page - 1) * PAGE_SIZE, page * PAGE_SIZE),
  };
}
