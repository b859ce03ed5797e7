/** How a matches list groups its matches. */
export const MatchesListSortBy = {
  group: 'group',
  league: 'league',
  date: 'date',
  leaguesDate: 'leagues-date',
  rank: 'rank',
} as const;
export type MatchesListSortBy = (typeof MatchesListSortBy)[keyof typeof MatchesListSortBy];
