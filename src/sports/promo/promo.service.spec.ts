/*
 * Checks how promotions from the content service are joined with their matches. Both sources are
 * faked: the content emits one list of entries, and the match store knows only ids below 100.
 */
import { TestBed } from '@angular/core/testing';
import { firstValueFrom, of } from 'rxjs';
import { CmsService } from '../../core/content/cms.service';
import { MatchesService } from '../../offer/store/matches.service';
import { PromoService } from './promo.service';

describe('PromoService', () => {
  const getMatch = vi.fn((id: number) => (id < 100 ? Promise.resolve({ id }) : Promise.reject(new Error(`no ${id}`))));
  const read = (...matchIds: (number | string)[]) => {
    const cms = { getPromoPrematches: () => of(matchIds.map((matchId) => ({ matchId }))) };
    TestBed.configureTestingModule({
      providers: [
        { provide: CmsService, useValue: cms },
        { provide: MatchesService, useValue: { getMatch } },
      ],
    });
    return firstValueFrom(TestBed.inject(PromoService).getPrematchPromoConfigs());
  };

  it('joins every entry with its match, in order', async () => {
    // The text '7' must reach the store as a number, or the strict comparison of ids would fail.
    expect((await read('7', 3)).map(({ match }) => match.id)).toEqual([7, 3]);
  });
  // Needs its own branch in the service: forkJoin of an empty list completes without a value, and
  // firstValueFrom would then reject.
  it('returns an empty list for an empty document', async () => expect(await read()).toEqual([]));
  it('fails as a whole when one match is unknown', () => expect(read(7, 404, 3)).rejects.toThrow('no 404'));
});
