import type { FastifyInstance, FastifyRequest } from 'fastify';

/** An answer that says no; thrown anywhere below a request. */
export class Refusal extends Error {
  readonly status: number;
  readonly body: object;

  constructor(status: number, body: object) {
    super(`Refused with ${status}`);
    this.status = status;
    this.body = body;
  }
}

/** Words for the whole form, one field, or one action, as the clients look for them. */
export const refuse = {
  action: (text: string, status = 400) => new Refusal(status, { error_message: text }),
  field: (field: string, text: string) => new Refusal(400, { errors: { [field]: [text] } }),
  request: (text: string, status = 400) => new Refusal(status, { detail: text, message: text }),
};

/**
 * Bodies arrive as plain text whatever their type says: the exchange decides how they are read, so a
 * missing or wrong header never turns a good request into an error.
 */
export function readBodiesAsText(app: FastifyInstance): void {
  app.removeAllContentTypeParsers();
  app.addContentTypeParser('*', { parseAs: 'string' }, (_request, body, done) => done(null, body));
}

export const form = (request: FastifyRequest): URLSearchParams =>
  new URLSearchParams(typeof request.body === 'string' ? request.body : '');

export function json(request: FastifyRequest): unknown {
  try {
    return JSON.parse(typeof request.body === 'string' ? request.body : '');
  } catch {
    throw refuse.request('Nieprawidłowa treść żądania');
  }
}

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

export function jsonRecord(request: FastifyRequest): Record<string, unknown> {
  const body = json(request);
  if (!isRecord(body)) throw refuse.request('Nieprawidłowa treść żądania');
  return body;
}

/** One query value; of a repeated key the last one counts. */
export function query(request: FastifyRequest, key: string): string | undefined {
  const value = (request.query as Record<string, string | string[] | undefined>)[key];
  const last = Array.isArray(value) ? value.at(-1) : value;
  return last === '' ? undefined : last;
}

/** Ids joined by commas; refuses anything that is no whole number. */
export function idList(text: string | undefined): number[] {
  if (!text) return [];
  return text.split(',').map((part) => {
    const id = Number(part);
    if (part.trim() === '' || !Number.isSafeInteger(id)) throw refuse.request('Nieprawidłowy identyfikator');
    return id;
  });
}

/** Whole page number from 1; anything else reads as the first page. */
export function pageNumber(request: FastifyRequest): number {
  const page = Number(query(request, 'page') ?? 1);
  return Number.isSafeInteger(page) && page > 0 ? page : 1;
}

const pageSize = 10;

/** A page of a list with links that end in the page number, as the clients read it from there. */
export function paged<T>(items: readonly T[], page: number, address: string) {
  const pages = Math.ceil(items.length / pageSize);
  const link = (to: number) => `${address}${address.includes('?') ? '&' : '?'}page=${to}`;
  return {
    count: items.length,
    paginate_by: pageSize,
    next: page < pages ? link(page + 1) : null,
    previous: page > 1 && pages > 0 ? link(Math.min(page - 1, pages)) : null,
    results: items.slice((page - 1) * pageSize, page * pageSize),
  };
}
