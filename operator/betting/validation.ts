import type { BetConflict, BetslipValidation, SystemValidation } from '../../src/records/betslip-answers.model.ts';
import type { FoundSelection, OfferView } from '../context.ts';
import { refuse } from '../accounts/requests.ts';
import { combinations, combinationsCount } from './rules.ts';

/** A system with more combinations is refused, because checking them all would take too long. */
const MOST_COMBINATIONS = 10_000;
const MOST_SELECTIONS = 60;

/** Returns the selection if it is still on offer. It may be suspended. */
export function offered(offer: OfferView, id: number): FoundSelection | undefined {
  const found = offer.selection(id);
  return found?.match.isVisible && found.market.isVisible && !found.selection.status ? found : undefined;
}

export const isSuspended = ({ match, market, selection }: FoundSelection): boolean =>
  match.isSuspended || market.isSuspended || selection.isSuspended;

/** Selections that can't be combined, because another selection is on the same match. */
export function conflicts(found: readonly FoundSelection[]): BetConflict[] {
  return found
    .filter((one) => found.some((other) => other !== one && other.match.id === one.match.id))
    .map((one) => ({ conflictedSelection: one.selection.id }));
}

/** The highest stake in PLN for a combination of these selections. -1 = no limit. */
export function stakeLimit(found: readonly FoundSelection[]): number {
  const limits = found.map((one) => one.selection.limit ?? 0).filter((limit) => limit > 0);
  return limits.length > 0 ? Math.min(...limits) : -1;
}

export function validate(
  offer: OfferView,
  type: string,
  ids: number[] = [],
  variants: number[] = [],
  bankers: number[] = [],
): BetslipValidation | SystemValidation[] {
  if (ids.length > MOST_SELECTIONS) throw refuse.request('Za dużo zdarzeń na kuponie');
  const found = new Map<number, FoundSelection>();
  for (const id of ids) {
    const one = offered(offer, id);
    if (one) found.set(id, one);
  }
  const all = [...found.values()];
  const missedSelections = ids.filter((id) => !found.has(id));

  switch (type) {
    case 'single':
      return {
        conflicts: conflicts(all),
        missedSelections,
        limits: Object.fromEntries(all.map((one) => [one.selection.id, stakeLimit([one])])),
      };
    case 'combi':
      return { conflicts: conflicts(all), missedSelections, limit: stakeLimit(all) };
    case 'system':
      return systemVariants(all, variants, new Set(bankers));
    default:
      throw refuse.request('Nieznany rodzaj kuponu', 404);
  }
}

function systemVariants(all: FoundSelection[], variants: number[], bankers: ReadonlySet<number>): SystemValidation[] {
  const sizes = [...new Set(variants)].filter((size) => size > 0 && size <= all.length);
  const count = sizes.reduce((sum, size) => sum + combinationsCount(all.length, size), 0);
  if (count > MOST_COMBINATIONS) throw refuse.request('Za dużo kombinacji');
  const fixed = all.filter((one) => bankers.has(one.selection.id));
  return sizes.flatMap((size) =>
    combinations(all, size)
      .filter((chosen) => fixed.every((banker) => chosen.includes(banker)))
      .map((chosen) => ({
        selections: chosen.map((one) => one.selection.id),
        conflicts: conflicts(chosen),
        limit: stakeLimit(chosen),
      })),
  );
}
