import type { Match } from '../../../records/match.model';

/** A match may stand in several rows, so each row has a key of its own. */
interface PagedRow {
  key: string;
  match: Match;
}

/**
 * The rows of a list that the pager shows for ever: the last page is filled up with the first matches, and behind it
 * comes the first page once more.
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
