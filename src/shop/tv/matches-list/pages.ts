import type { Match } from '../../../records/match.model';

/** A match may appear in several rows, so each row has a key of its own. */
interface PagedRow {
  key: string;
  match: Match;
}

/**
 * The rows for the pager, which runs in an endless loop: the last page is filled up with the first matches, and the
 * first page is repeated behind it.
 */
export function duplicatedMatches(matches: readonly Match[], perPage: number): PagedRow[] {
  const missing = (perPage - (matches.length % perPage)) % perPage;
  const rows = (part: string, some: readonly Match[]) => some.map((match) => ({ key: `${part}${match.id}`, match }));
  return [
    ...rows('', matches),
    ...rows('filling ', matches.slice(0, missing)),
    ...rows('again ', matches.slice(0, perPage)),
  ];
}
