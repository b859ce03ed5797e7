import type { FastifyRequest } from 'fastify';
import type { Paged } from '../../src/records/paged.model.ts';
import type { UserApiError } from '../../src/records/session.model.ts';
import { HttpError } from '../errors.ts';
import { type Query, textOf } from '../query.ts';

const refusal = (status: number, body: UserApiError) => new HttpError(status, { ...body });

/** Refusals of a request. Each puts its words where the app's screens look for them. */
export const refuse = {
  /** Refuses one action: the app shows the words as a snack or in a dialog. */
  action: (text: string, status = 400) => refusal(status, { error_message: text }),
  /** Refuses one field of a form. */
  field: (field: string, text: string) => refusal(400, { errors: { [field]: [text] } }),
  /** Refuses several fields of a form at once. */
  fields: (errors: Record<string, string[]>) => refusal(400, { errors }),
  /** Refuses a form as a whole, where some screens read `error` and others `error_message`. */
  anywhere: (text: string) => refusal(400, { error: text, error_message: text }),
  /** Refuses a form as a whole. */
  form: (text: string) => refusal(400, { error: text }),
  /** Refuses with a dialog that has its own heading. */
  offer: (title: string, detail: string) => new HttpError(400, { title, detail }),
  /** Refuses the whole request; the sportsbook's screens read `message`, all others `detail`. */
  request: (text: string, status = 400) => new HttpError(status, { detail: text, message: text }),
};

export type Fields = Record<string, unknown>;

export const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** The record in the request's body; an empty one when there is no body. */
export function fields(request: FastifyRequest): Fields {
  if (request.body === undefined || request.body === null) return {};
  if (!isRecord(request.body)) throw refuse.request('Nieprawidłowa treść żądania');
  return request.body;
}

/** A text from a request's record; a missing one reads as empty. */
export function text(record: Fields, key: string): string {
  const value = Object.hasOwn(record, key) ? record[key] : undefined;
  return typeof value === 'string' ? value : typeof value === 'number' ? String(value) : '';
}

const PAGE_SIZE = 10;

/** A page of a list. Its links end in the page number, because the clients read it from there. */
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
