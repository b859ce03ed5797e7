import type { Match } from '../../../records/match.model';
import type { GroupRef, SportsGroup } from '../../../records/sports-group.model';

/** A sport with its matches in play. */
export interface MatchPackage {
  sportsGroup: SportsGroup;
  group: GroupRef & { matches: Match[] };
}

/** Keeps a list of live packages current by the store's change notices. */
export class MatchPackageManager {
  readonly packages: MatchPackage[];
  /** Hidden matches that their sport's number holds already, though they aren't listed: they send notices too. */
  private readonly countedHidden = new Set<number>();

  constructor(
    matches: readonly Match[] = [],
    readonly sportsGroups: SportsGroup[] = [],
  ) {
    this.packages = this.groupBySportGroup(matches).flatMap((group) => {
      const sportsGroup = sportsGroups.find(({ id }) => id === group.id);
      return sportsGroup ? [{ sportsGroup, group }] : [];
    });
  }

  /** Tells whether a sport has come in. */
  manageMatchInPackage(match: Match): boolean {
    const { group } = match;
    if (!group || !(group.id >= 0)) return false;
    const held = this.packages.find(({ sportsGroup }) => sportsGroup.id === group.id);
    if (held) {
      if (match.isLive || !match.isPre) this.updateMatchInPackage(held, match);
      return false;
    }
    if (!match.isLive || !match.isVisible) return false;
    const sportsGroup = { ...group } as SportsGroup;
    this.sportsGroups.push(sportsGroup);
    this.packages.push({ sportsGroup, group: { ...group, matches: [{ ...match }] } });
    return true;
  }

  private updateMatchInPackage({ sportsGroup, group }: MatchPackage, match: Match): void {
    const count = (sportsGroup.count ??= { live: 1, prematch: 0 });
    const known = group.matches.find(({ id }) => id === match.id);
    if (known) {
      if (known.isVisible !== match.isVisible) count.live += match.isVisible ? 1 : -1;
      const { stats, isVisible, isSuspended } = match;
      Object.assign(known, { stats, isVisible, isSuspended });
      return;
    }
    if (!this.countedHidden.has(match.id)) count.live++;
    if (match.isVisible) group.matches.push({ ...match });
    else this.countedHidden.add(match.id);
  }

  /** Ascending by the sport's id. The store changes its own records before it tells of it, so these are copies. */
  private groupBySportGroup(matches: readonly Match[]): MatchPackage['group'][] {
    const groups = new Map<number, MatchPackage['group']>();
    for (const match of matches) {
      if (!match.group) continue;
      const group = groups.get(match.group.id) ?? { ...match.group, matches: [] };
      group.matches.push({ ...match });
      groups.set(group.id, group);
    }
    return [...groups.values()].sort((a, b) => a.id - b.id);
  }
}
