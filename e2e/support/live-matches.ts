import type { Page } from '@playwright/test';
import type { Match } from '../../operator/offer/match.ts';

/** Whether the match's first odds can be picked. They are suspended in breaks and when the match is nearly decided. */
export const takesBets = ({ primaryMarkets: [market] }: Match): boolean =>
  market?.isSuspended === false && !market.selections[0]!.isSuspended;

/** The first live match on the start page whose odds can be picked. */
export async function firstLiveMatch({ request }: Page): Promise<Match> {
  const answer = await request.get('/sportsbook/_api/v1/offer/matches/top/live/?limit=15');
  const matches = (await answer.json()) as Match[];
  return matches.find((match) => match.group?.id === matches[0]!.group?.id && takesBets(match))!;
}
