import type { Page } from '@playwright/test';
import type { Match } from '../../operator/offer/match.ts';

/** Whether the first odds of a match can be picked. A live one may be in a pause, or as good as decided. */
export const takesBets = ({ primaryMarkets: [market] }: Match): boolean =>
  market?.isSuspended === false && !market.selections[0]!.isSuspended;

/** The first live match whose odds can be picked, in the list that the start page opens with. */
export async function firstLiveMatch({ request }: Page): Promise<Match> {
  const answer = await request.get('/sportsbook/_api/v1/offer/matches/top/live/?limit=15');
  const matches = (await answer.json()) as Match[];
  return matches.find((match) => match.group?.id === matches[0]!.group?.id && takesBets(match))!;
}
