import { HttpError } from './errors.ts';

export type Query = Record<string, string | string[] | undefined>;

const refuse = (name: string): never => {
  throw new HttpError(400, { message: `Nieprawidłowy parametr ${name}` });
};

const single = (query: Query, name: string): string | undefined => {
  const value = query[name];
  return (Array.isArray(value) ? value.at(-1) : value) || undefined;
};

export function idsOf(query: Query, name: string): number[] | undefined {
  return single(query, name)
    ?.split(',')
    .filter(Boolean)
    .map((text) => (/^\d{1,16}$/.test(text) ? Number(text) : refuse(name)));
}

export function idOf(text: string): number {
  return /^\d{1,16}$/.test(text) ? Number(text) : refuse('id');
}

export function momentOf(query: Query, name: string): number | undefined {
  const text = single(query, name);
  if (text === undefined) return undefined;
  const moment = Date.parse(text);
  return Number.isNaN(moment) ? refuse(name) : moment;
}

export function limitOf(query: Query, usual: number): number {
  const text = single(query, 'limit') ?? String(usual);
  return /^\d{1,3}$/.test(text) ? Number(text) : refuse('limit');
}

export function textOf(query: Query, name: string): string | undefined {
  return single(query, name);
}

export function flagOf(query: Query, name: string): boolean {
  const text = single(query, name);
  return text === 'true' || (text !== 'false' && refuse(name));
}
