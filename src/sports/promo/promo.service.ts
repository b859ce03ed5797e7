import { Service, inject } from '@angular/core';
import { type Observable, forkJoin, from, map, of, switchMap } from 'rxjs';
import { CmsService } from '../../core/content/cms.service';
import { MessageBaseService } from '../../core/messages/message-base.service';
import { MatchesService } from '../../offer/store/matches.service';
import { BaseModel } from '../../records/base.model';
import type { Match } from '../../records/match.model';

class PrematchPromoConfig extends BaseModel {
  declare matchId: number | string;
  declare match: Match;
}

/** The operator's pre-match promotions, each with the match that it promotes. */
@Service()
export class PromoService extends MessageBaseService<never> {
  private readonly cms = inject(CmsService);
  private readonly matches = inject(MatchesService);

  /** Emits the promotions in the operator's order, and completes. Fails if any of their matches can't be loaded. */
  getPrematchPromoConfigs(): Observable<PrematchPromoConfig[]> {
    return this.cms.getPromoPrematches().pipe(
      map((entries) => entries.map((entry) => new PrematchPromoConfig(entry))),
      switchMap((promos) => {
        const joined = promos.map((promo) =>
          from(this.matches.getMatch(Number(promo.matchId))).pipe(map((match) => Object.assign(promo, { match }))),
        );
        return joined.length ? forkJoin(joined) : of([]);
      }),
    );
  }
}
