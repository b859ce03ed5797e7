import type { Match } from '../../../records/match.model';

/** A match may appear in several rows, so each row has a key of its own. */
interface PagedRow {
  key: string;
  match: Match;
}

/**
 * Returns the rows for an endless pager. The last page is filled up with the first matches. The first page is repeated
 * at the end, to hide the jump back to the start.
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
