import { Service, type Signal, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { type Observable, filter, map, take } from 'rxjs';
import { PrimaryMarketType } from '../../records/market.model';
import type { SportsGroup } from '../../records/sports-group.model';
import { SportsGroupsService } from './sports-groups.service';

/** What the columns of a market are called, by its `primaryColumn`. */
@Service()
export class PrimaryMarketTypesService {
  private readonly groups = inject(SportsGroupsService);
  private readonly tree = toSignal(this.groups.getTreeData());
  /** What the columns of markets are called, for views; empty until the tree of sports has arrived. */
  readonly types: Signal<ReadonlyMap<number, PrimaryMarketType>> = computed(() => typesById(this.tree() ?? []));

  /** Gives a column's names once, when they are known; says nothing for an unknown id. */
  getPrimaryMarketType(id: number): Observable<PrimaryMarketType> {
    return this.groups.getTreeData().pipe(
      map((tree) => typesById(tree).get(id)),
      filter((type) => type !== undefined),
      take(1),
    );
  }
}

function typesById(tree: SportsGroup[]): Map<number, PrimaryMarketType> {
  const types = new Map<number, PrimaryMarketType>();
  for (const { primaryMarketTypes = [] } of tree)
    for (const type of primaryMarketTypes) if (!types.has(type.id)) types.set(type.id, new PrimaryMarketType(type));
  return types;
}
