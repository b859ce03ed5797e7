import { Service, type Signal, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { type Observable, filter, map, take } from 'rxjs';
import { PrimaryMarketType } from '../../records/market.model';
import type { SportsGroup } from '../../records/sports-group.model';
import { SportsGroupsService } from './sports-groups.service';

/**
 * Provides the name of each market column in lists of matches, such as "3-drogowy", and the titles above its odds, such
 * as "1", "x" and "2".
 */
@Service()
export class PrimaryMarketTypesService {
  private readonly groups = inject(SportsGroupsService);
  private readonly tree = toSignal(this.groups.getTreeData());
  /** The names and titles of all market columns, for views. Empty until the tree of sports has loaded. */
  readonly types: Signal<ReadonlyMap<number, PrimaryMarketType>> = computed(() => typesById(this.tree() ?? []));

  /** Emits the name and titles of one market column as soon as they have loaded. For an unknown id, emits nothing. */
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
